import debounce from 'lodash/debounce.js';
import { type KeyboardEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useAppDispatch } from '../../../store/hooks';
import { useSearchTermForType } from '../../../store/search/results';
import { type SearchTerm, type SearchType, search } from '../../../store/search/run_search';
import { clearSearch, updateSearchTerm } from '../../../store/search/slice';
import { sectionActions } from '../../../store/section/slice';
import type { InboxDispatch } from '../../../store/store';
import { isEnterKey, isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { KbdShortcut } from '../../../ui/keyboard/shortcuts';
import { useKeyboardShortcut } from '../keyboard/use_keyboard_shortcut';

const PAUSE_MS = 50;

const searchAfterPause = debounce(
  (dispatch: InboxDispatch, term: SearchTerm) => dispatch(search(term)),
  PAUSE_MS,
);

/** The state of a search field. Its text is in the store, so that it always matches the results. */
export function useSearchField(searchType: SearchType) {
  const input = useRef<HTMLInputElement>(null);
  const text = useSearchTermForType(searchType) ?? '';
  const dispatch = useAppDispatch();
  const change = (query: string) => {
    searchAfterPause.cancel();
    if (!query) {
      dispatch(clearSearch());
      return;
    }
    const term: SearchTerm = { query, searchType };
    dispatch(updateSearchTerm(term));
    searchAfterPause(dispatch, term);
  };
  useKeyboardShortcut({
    shortcut: KbdShortcut.conversationListSearch,
    handler() {
      // In a small window, show the list in place of the open chat, which would cover the search field.
      flushSync(() => dispatch(sectionActions.setIsMainInFront(false)));
      input.current?.focus();
      // The next search replaces the last one.
      input.current?.select();
    },
  });
  const handleKey = (event: KeyboardEvent) => {
    if (isEnterKey(event) && !event.nativeEvent.isComposing) focusFirstResult();
    // In an empty field, Escape closes the dialog around it.
    if (!isEscapeKey(event) || (!text && event.currentTarget.closest('[role="dialog"]'))) return;
    event.preventDefault();
    event.stopPropagation();
    if (text) change('');
    else input.current?.blur();
  };
  return { input, text, change, handleKey };
}

/** Only focuses the result: while the user presses Enter to open it, another one may take its place. */
function focusFirstResult(): void {
  document.querySelector<HTMLElement>('[data-search-results] [role="button"]')?.focus();
}
