import styles from './appearance.module.css';

/** Its colours are those of the chats, so it changes with them. */
export function ChatBubblePreview() {
  return (
    <div className={styles.preview}>
      <div className={styles.incoming}>
        <div className={styles.quote}>
          <b>You</b>
          <span>What are you doing this week?</span>
        </div>
        Going to the beach, what about you?
      </div>
      <div className={styles.outgoing}>Oh cool, I'll see you there!</div>
    </div>
  );
}
