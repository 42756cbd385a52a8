import { useState } from 'react';
import { shallowEqual } from 'react-redux';
import { getUnreadInList } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { useSearchTermForType } from '../../store/search/results';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { greeting, unreadStatus } from '../../ui/look/greeting';
import { useHour } from '../common/hooks/use_hour';
import { ChatList } from './ChatList';
import { ConversationListShortcuts } from './ConversationListShortcuts';
import styles from './chats.module.css';
import { type ChatFilter, FilterChips, useFilteredChats } from './filters';
import { SearchField } from './search/SearchField';
import { SearchResults } from './search/SearchResults';

export function ZeltoChatsPane() {
  const [filter, setFilter] = useState<ChatFilter>('all');
  const isSearching = Boolean(useSearchTermForType('global'));
  return (
    <section className={styles.pane}>
      <ConversationListShortcuts />
      <header className={styles.header}>
        <span className={styles.encrypted}>
          <ZeltoIcon icon="lock" size={13} color="var(--zl-up)" />
          Encrypted
        </span>
        <h1>Messages</h1>
        <Greeting />
      </header>
      <SearchField />
      {isSearching ? (
        <SearchResults />
      ) : (
        <>
          <FilterChips chosen={filter} onChoose={setFilter} />
          <Chats filter={filter} />
        </>
      )}
    </section>
  );
}

/** With what is unread in all chats of the list, muted ones too. */
function Greeting() {
  const hour = useHour();
  const { messages, chats } = useAppSelector(getUnreadInList, shallowEqual);
  return (
    <p className={styles.greeting}>
      <bdi>
        {greeting(hour)}
        {'\u00a0\u00a0·\u00a0\u00a0'}
        <span data-unread={messages > 0}>{unreadStatus(messages, chats)}</span>
      </bdi>
    </p>
  );
}

function Chats({ filter }: { filter: ChatFilter }) {
  const ids = useFilteredChats(filter);
  if (ids.length > 0) return <ChatList ids={ids} />;
  const [heading, text] = EMPTY[filter];
  return (
    <div className={styles.empty}>
      <h2 dir="auto">{heading}</h2>
      <p dir="auto">{text}</p>
    </div>
  );
}

const NO_MATCH = 'Chats that match will show up here.';
const EMPTY: Record<ChatFilter, [heading: string, text: string]> = {
  all: [
    'Your first hello is waiting',
    'Say hi to a friend, start a group, or call a Zelto phone — every chat is end-to-end encrypted.',
  ],
  unread: ['All caught up!', NO_MATCH],
  groups: ['Nothing here yet', NO_MATCH],
  channels: ['Nothing here yet', NO_MATCH],
};
