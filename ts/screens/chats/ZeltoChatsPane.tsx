import { getLeftPaneConversationIds } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { ChatList } from './ChatList';
import styles from './chats.module.css';

export function ZeltoChatsPane() {
  const ids = useAppSelector(getLeftPaneConversationIds);
  return (
    <section className={styles.pane}>
      <header className={styles.header}>
        <span className={styles.encrypted}>
          <ZeltoIcon icon="lock" size={13} color="var(--zl-up)" />
          Encrypted
        </span>
        <h1>Messages</h1>
      </header>
      {ids.length > 0 ? <ChatList ids={ids} /> : <NoChats />}
    </section>
  );
}

function NoChats() {
  return (
    <div className={styles.empty}>
      <h2>Your first hello is waiting</h2>
      <p>
        Say hi to a friend, start a group, or call a Zelto phone — every chat is end-to-end
        encrypted.
      </p>
    </div>
  );
}
