import debounce from 'lodash/debounce.js';
import { type KeyboardEvent, useRef } from 'react';
import { getAppDispatch } from '../../../store/hooks';
import { useSearchTermForType } from '../../../store/search/results';
import { type SearchTerm, search } from '../../../store/search/run_search';
import { clearSearch, updateSearchTerm } from '../../../store/search/slice';
import type { InboxDispatch } from '../../../store/store';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { KbdShortcut } from '../../../ui/keyboard/shortcuts';
import { useKeyboardShortcut } from '../../common/keyboard/use_keyboard_shortcut';
import styles from './search.module.css';

const PAUSE_MS = 50;

const searchAfterPause = debounce(
  (dispatch: InboxDispatch, term: SearchTerm) => dispatch(search(term)),
  PAUSE_MS,
);

/** What is typed stands in the store, so that whoever comes back finds it beside its results. */
export function SearchField() {
  const input = useRef<HTMLInputElement>(null);
  const query = useSearchTermForType('global') ?? '';
  const dispatch = getAppDispatch();
  const change = (text: string) => {
    searchAfterPause.cancel();
    if (!text) {
      dispatch(clearSearch());
      return;
    }
    const term: SearchTerm = { query: text, searchType: 'global' };
    dispatch(updateSearchTerm(term));
    searchAfterPause(dispatch, term);
  };
  useKeyboardShortcut({
    shortcut: KbdShortcut.conversationListSearch,
    handler: () => input.current?.focus(),
  });
  const clearOrLeave = (event: KeyboardEvent) => {
    if (!isEscapeKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
    if (query) change('');
    else input.current?.blur();
  };
  return (
    <div className={styles.field}>
      <ZeltoIcon icon="search" size={20} />
      <input
        ref={input}
        dir={query ? 'auto' : undefined}
        value={query}
        placeholder="Search chats and messages"
        data-testid="search-input"
        onChange={event => change(event.target.value)}
        onKeyDown={clearOrLeave}
      />
      {query && (
        <button type="button" tabIndex={-1} aria-label="Clear search" onClick={() => change('')}>
          <ZeltoIcon icon="close" size={18} />
        </button>
      )}
    </div>
  );
}
