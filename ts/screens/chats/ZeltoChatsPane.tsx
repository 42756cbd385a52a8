/*
 * Lays out the pane with the chats: header, search field and, below it, either search results or
 * the filtered list. The search term lives in the store and the chosen filter in this component. A
 * term replaces the filters, the banner and the list together; once it is empty again, they return
 * with the same filter. The list itself then decides between rows, a loading text and a hint for
 * an empty filter.
 */
import { type Ref, useRef, useState } from 'react';
import { shallowEqual } from 'react-redux';
import { SettingsKey } from '../../data/settings_key';
import { tr } from '../../localization/locale_tools';
import { getUnreadInList } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { useSearchTermForType } from '../../store/search/results';
import { focusVisibleDisabled } from '../../ui/buttons/focus_visible';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { PillButton } from '../../ui/kit/kit';
import { greeting, unreadStatus } from '../../ui/look/greeting';
import { useNewConversationCallback, useOverlayChooseAction } from '../actions/start_conversation';
import { useClock } from '../common/hooks/use_clock';
import { useSetting } from '../common/hooks/use_setting';
import { ChatList } from './ChatList';
import styles from './chats.module.css';
import { type ChatFilter, FilterChips, useFilteredChats } from './filters';
import { MessageRequestsBanner } from './MessageRequestsBanner';
import { SearchField } from './search/SearchField';
import { SearchResults } from './search/SearchResults';
import { CHAT_ROW_HEIGHT, ZeltoChatRow } from './ZeltoChatRow';

/**
 * The ref is optional. LeftPaneMessageSection passes one in order to focus the button after an
 * overlay, while ChatsSectionPane does without.
 */
export function ZeltoChatsPane({ newChatButton }: { newChatButton?: Ref<HTMLButtonElement> }) {
  // Held here and not in Chats, which is unmounted during a search. When an overlay replaces the
  // whole pane, the filter starts again at "all".
  const [filter, setFilter] = useState<ChatFilter>('all');
  const isSearching = Boolean(useSearchTermForType('global'));
  // Lets the banner know the area in which the user may be choosing a chat.
  const pane = useRef<HTMLElement>(null);
  return (
    <section ref={pane} className={styles.pane}>
      <header className={styles.header}>
        <div className={styles.bar}>
          <span className={styles.encrypted}>
            <ZeltoIcon icon="lock" size={13} color="var(--zl-up)" />
            Encrypted
          </span>
          <NewChatButton ref={newChatButton} />
        </div>
        <h1 className={focusVisibleDisabled} tabIndex={-1}>
          Messages
        </h1>
        <Greeting />
      </header>
      <SearchField />
      {isSearching ? (
        <SearchResults />
      ) : (
        <>
          <FilterChips chosen={filter} onChoose={setFilter} />
          <MessageRequestsBanner pane={pane} />
          <Chats filter={filter} />
        </>
      )}
    </section>
  );
}

function NewChatButton({ ref }: { ref?: Ref<HTMLButtonElement> }) {
  const toggleChoice = useNewConversationCallback();
  return (
    <button
      ref={ref}
      type="button"
      className={styles.newChat}
      title="New chat"
      aria-label="New chat"
      data-testid="new-conversation-button"
      onClick={toggleChoice}
    >
      <ZeltoIcon icon="addComment" />
    </button>
  );
}

/** A greeting with the unread count of all chats in the list, including muted ones. */
function Greeting() {
  // The hour is in local time, from 0 to 23.
  const hour = useClock(now => new Date(now).getHours());
  // The selector returns an object with two numbers. shallowEqual compares the numbers, so a new
  // object with the same values doesn't draw the greeting again.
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

/**
 * The order of the checks matters. Chats that are already there appear even while the first merge
 * is still missing, and the hint for an empty list waits until it is known that nothing more is
 * being fetched.
 */
function Chats({ filter }: { filter: ChatFilter }) {
  const ids = useFilteredChats(filter);
  const { inviteAFriend } = useOverlayChooseAction();
  const isFetching = useSetting(SettingsKey.isFirstMergeMissing);
  if (ids.length > 0) {
    // The row component and its height travel together, because the list needs the height that
    // belongs to this kind of row.
    const rows = { ids, Row: ZeltoChatRow, rowHeight: CHAT_ROW_HEIGHT };
    return <ChatList {...rows} foot={<InviteFooter />} />;
  }
  if (isFetching) return <p className={styles.empty}>{tr('conversationsFetching')}</p>;
  // The invitation below appears only for "all". An empty list under another filter doesn't mean
  // that the user has no chats.
  const [heading, text] = EMPTY[filter];
  return (
    <div className={styles.empty}>
      <h2 dir="auto">{heading}</h2>
      <p dir="auto">{text}</p>
      {filter === 'all' && (
        <PillButton $solid onClick={inviteAFriend}>
          Invite friends
        </PillButton>
      )}
    </div>
  );
}

const NO_MATCH = 'Chats that match will show up here.';
/**
 * The type demands an entry for each filter, so a new filter without texts doesn't compile. Each
 * entry is a pair of heading and text, in that order.
 */
const EMPTY: Record<ChatFilter, [heading: string, text: string]> = {
  all: [
    'Your first hello is waiting',
    'Say hi to a friend, start a group, or call a Zelto phone — every chat is end-to-end encrypted.',
  ],
  unread: ['All caught up!', NO_MATCH],
  groups: ['Nothing here yet', NO_MATCH],
  channels: ['Nothing here yet', NO_MATCH],
};

/** The button for inviting friends and the note about encryption, below the last chat. */
function InviteFooter() {
  // Only a list with rows has this foot. The empty list offers its own button for the same action.
  const { inviteAFriend } = useOverlayChooseAction();
  return (
    <>
      <button type="button" className={styles.invite} onClick={inviteAFriend}>
        <span className={styles.inviteIcon}>
          <ZeltoIcon icon="personAdd" />
        </span>
        <span>
          <b>Invite friends</b>
          Share your Zelto App link
        </span>
      </button>
      <p className={styles.note}>
        <ZeltoIcon icon="lock" size={13} />
        <bdi>Your personal messages are end-to-end encrypted</bdi>
      </p>
    </>
  );
}
