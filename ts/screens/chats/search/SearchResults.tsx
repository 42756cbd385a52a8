import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import {
  getQuery,
  getRequestedSnippetIds,
  getSearchResultsList,
  type SearchResultListItem,
} from '../../../store/search/results';
import { loadSnippets } from '../../../store/search/run_search';
import { isPrintableTypingEvent } from '../../../ui/keyboard/key_predicates';
import {
  type OpenConversationMenu,
  useConversationMenu,
} from '../../actions/conversation_menu/use_conversation_menu';
import { NothingFound } from '../../common/search/nobody';
import { CONVERSATION_ROW_HEIGHT, ConversationListItem } from '../ConversationListItem';
import { MessageSearchResult } from './MessageSearchResult';
import styles from './search.module.css';

const HEADER_HEIGHT = 36;
const ROWS_AROUND = 5;

/** Replaces the list of chats during a search. */
export function SearchResults() {
  const query = useAppSelector(getQuery);
  const hasResults = useAppSelector(state => getSearchResultsList(state).length > 0);
  return (
    <>
      {/* The new React key scrolls back to the top for each query. */}
      {hasResults && <ResultsList key={query} />}
      <div role="status">{!hasResults && <NothingFound />}</div>
    </>
  );
}

function ResultsList() {
  const scroller = useRef<HTMLDivElement>(null);
  const results = useAppSelector(getSearchResultsList);
  const rows = useVirtualizer({
    count: results.length,
    getScrollElement: () => scroller.current,
    estimateSize: index =>
      typeof results[index] === 'string' ? HEADER_HEIGHT : CONVERSATION_ROW_HEIGHT,
    getItemKey: index => getKey(results[index]),
    overscan: ROWS_AROUND,
  });
  const { openMenu, menu } = useConversationMenu('search-results-ctxmenu', { isForSearch: true });
  const shown = rows.getVirtualItems();
  useSnippets(shown.map(({ index }) => results[index]));
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only continues the search
    <div ref={scroller} className={styles.results} data-search-results onKeyDown={continueSearch}>
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {shown.map(({ key, index, start, size }) => (
          <div key={key} className={styles.place} style={{ top: start, height: size }}>
            <Result result={results[index]} openMenu={openMenu} />
          </div>
        ))}
      </div>
      {menu}
    </div>
  );
}

/**
 * Letters typed on a result go to the search field. Its chat is not open yet, so they must not be added to the
 * draft of the open chat.
 */
function continueSearch(event: KeyboardEvent): void {
  if (!isPrintableTypingEvent(event.nativeEvent)) return;
  event.currentTarget.parentElement?.querySelector('input')?.focus();
}

function Result({
  result,
  openMenu,
}: {
  result: SearchResultListItem;
  openMenu: OpenConversationMenu;
}) {
  if (typeof result === 'string') return <h2 className={styles.heading}>{result}</h2>;
  if ('contactConvoId' in result) {
    const { contactConvoId } = result;
    return (
      <ConversationListItem conversationId={contactConvoId} onContextMenu={openMenu} isFound />
    );
  }
  return <MessageSearchResult message={result} />;
}

function getKey(result: SearchResultListItem): string {
  if (typeof result === 'string') return result;
  return 'contactConvoId' in result ? result.contactConvoId : result.id;
}

/** Loads the excerpts with the marked words, but only for the visible results. */
function useSnippets(shown: SearchResultListItem[]): void {
  const dispatch = useAppDispatch();
  const query = useAppSelector(getQuery);
  const requested = useAppSelector(getRequestedSnippetIds);
  const missing = shown.flatMap(result =>
    typeof result === 'object' && 'snippet' in result && result.snippet === null ? result.id : [],
  );
  const messageIds = missing.filter(id => !requested.includes(id));
  const wanted = messageIds.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: messageIds is a new array at each rendering
  useEffect(() => {
    if (wanted) dispatch(loadSnippets({ query, messageIds }));
  }, [wanted, query, dispatch]);
}
