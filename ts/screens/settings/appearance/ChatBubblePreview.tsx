/*
 * Draws two fixed chat bubbles, the incoming one with a quote, without props, state or handlers,
 * so the look comes from the style sheet's classes.
 */
import styles from './appearance.module.css';

/** Sample messages in the colours of the current theme. */
export function ChatBubblePreview() {
  return (
    <div className={styles.preview}>
      <div className={styles.incoming}>
        <div className={styles.quote}>
          <b>You</b>
          <span dir="auto">What are you doing this week?</span>
        </div>
        <div dir="auto">Going to the beach, what about you?</div>
      </div>
      <div className={styles.outgoing} dir="auto">
        Oh cool, I'll see you there!
      </div>
    </div>
  );
}
