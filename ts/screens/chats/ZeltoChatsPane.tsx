import { useEffect, useState } from 'react';
import { shallowEqual } from 'react-redux';
import { getLeftPaneConversationIds, getUnreadInList } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { greeting, unreadStatus } from '../../ui/look/greeting';
import { DURATION } from '../../util/constants';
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
        <Greeting />
      </header>
      {ids.length > 0 ? <ChatList ids={ids} /> : <NoChats />}
    </section>
  );
}

/** With what is unread in all chats of the list, muted ones too. */
function Greeting() {
  const hour = useHour();
  const { messages, chats } = useAppSelector(getUnreadInList, shallowEqual);
  return (
    <p className={styles.greeting}>
      {greeting(hour)}
      {'\u00a0\u00a0·\u00a0\u00a0'}
      <span data-unread={messages > 0}>{unreadStatus(messages, chats)}</span>
    </p>
  );
}

function useHour(): number {
  const [hour, setHour] = useState(() => new Date().getHours());
  useEffect(() => {
    const timer = setInterval(() => setHour(new Date().getHours()), DURATION.MINUTES);
    return () => clearInterval(timer);
  }, []);
  return hour;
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
