/*
 * Picks the chats that a filter lets through and draws the chips for choosing that filter. The
 * hook and the chips read the same selector, so the number on a chip is the length of the list
 * that its filter yields. The chosen filter is not kept here: it comes in as a prop, and a click
 * only reports the new choice.
 */
import { shallowEqual } from 'react-redux';
import { getChatsByFilter, getLeftPaneConversationIds } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { moveFocusWithArrows } from '../../ui/keyboard/arrow_keys';
import styles from './chats.module.css';

/**
 * The order of these keys is the order of the chips.
 */
const LABELS = { all: 'All', unread: 'Unread', groups: 'Groups', channels: 'Channels' };

export type ChatFilter = keyof typeof LABELS;

/** Returns the ids of the chats that match the filter, in the order of the list. */
export const useFilteredChats = (filter: ChatFilter): string[] =>
  useAppSelector(
    state =>
      filter === 'all' ? getLeftPaneConversationIds(state) : getChatsByFilter(state)[filter],
    shallowEqual,
  );

interface FilterChipsProps {
  chosen: ChatFilter;
  onChoose: (filter: ChatFilter) => void;
}

export function FilterChips({ chosen, onChoose }: FilterChipsProps) {
  const counts: Record<ChatFilter, number> = useAppSelector(state => {
    const { unread, groups, channels } = getChatsByFilter(state);
    // Only counts above 0 are drawn, so the fixed 0 leaves `all` with just its label.
    return { all: 0, unread: unread.length, groups: groups.length, channels: channels.length };
  }, shallowEqual);
  return (
    <div role="tablist" className={styles.chips} onKeyDown={moveFocusWithArrows}>
      {(Object.keys(LABELS) as ChatFilter[]).map(filter => (
        <button
          key={filter}
          type="button"
          role="tab"
          dir="ltr"
          aria-selected={filter === chosen}
          onClick={() => onChoose(filter)}
        >
          {LABELS[filter]}
          {counts[filter] > 0 && <span>{counts[filter]}</span>}
        </button>
      ))}
    </div>
  );
}
