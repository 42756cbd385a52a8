/** The current search and its results. The window has only one search at a time. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { MessageAttributes } from '../../shared/message_records';
import { messagesGone } from '../conversations/slice';
import { loadSnippets, type SearchTerm, type SearchType, search } from './run_search';

/** `snippet` is null until it is loaded. */
export type MessageResultProps = MessageAttributes & { snippet: string | null };

interface SearchState {
  searchType: SearchType | null;
  query: string;
  /** The last search text whose search has ended. Undefined until the first search has ended. */
  answeredQuery: string | undefined;
  searchResultContactsAndGroups: string[];
  searchResultMessages: MessageResultProps[];
  requestedSnippetIds: string[];
}

export const initialSearchState: SearchState = {
  searchType: null,
  query: '',
  answeredQuery: undefined,
  searchResultContactsAndGroups: [],
  searchResultMessages: [],
  requestedSnippetIds: [],
};

const LONGEST_BEGINNING = 100;

export const searchSlice = createSlice({
  name: 'searchSlice',
  initialState: initialSearchState,
  reducers: {
    clearSearch: () => initialSearchState,
    /**
     * Stores a new search text. The old results are shown until the new ones arrive, unless they are those of
     * another search field.
     */
    updateSearchTerm(state, { payload }: PayloadAction<SearchTerm>) {
      const isSameField = payload.searchType === state.searchType;
      Object.assign(state, !isSameField && initialSearchState, payload, {
        requestedSnippetIds: [],
      });
    },
  },
  extraReducers: builder =>
    builder
      .addCase(messagesGone, (state, { payload: { conversationId, messageIds } }) => {
        const gone = messageIds && new Set(messageIds);
        const isGone = (found: MessageResultProps) =>
          found.conversationId === conversationId && (!gone || gone.has(found.id));
        if (!state.searchResultMessages.some(isGone)) return;
        state.searchResultMessages = state.searchResultMessages.filter(found => !isGone(found));
      })
      .addCase(search.fulfilled, (state, { payload, meta }) => {
        const { query, searchType } = meta.arg;
        // Ignore the results if the user has changed the search in the meantime.
        if (state.query !== query || state.searchType !== searchType) return;
        const former = new Map(state.searchResultMessages.map(message => [message.id, message]));
        Object.assign(state, payload, { answeredQuery: query });
        keepSnippets(state, former);
      })
      .addCase(loadSnippets.pending, (state, { meta }) => {
        const all = new Set([...state.requestedSnippetIds, ...meta.arg.messageIds]);
        state.requestedSnippetIds = [...all];
      })
      .addCase(loadSnippets.fulfilled, (state, { payload, meta }) => {
        addSnippets(state, meta.arg.messageIds, payload);
      })
      .addCase(loadSnippets.rejected, (state, { meta }) => {
        addSnippets(state, meta.arg.messageIds, {});
      }),
});

export const { clearSearch, updateSearchTerm } = searchSlice.actions;

/** Reuses the snippets of unchanged messages when the same search is repeated. */
function keepSnippets(state: SearchState, former: Map<string, MessageResultProps>): void {
  const isKept = ({ id, body }: MessageResultProps) =>
    state.requestedSnippetIds.includes(id) && former.get(id)?.body === body;
  const kept = state.searchResultMessages.filter(isKept);
  for (const message of kept) message.snippet = former.get(message.id)?.snippet ?? null;
  state.requestedSnippetIds = kept.map(({ id }) => id);
}

/** Sets the loaded snippets. Messages without one get the beginning of their text instead. */
function addSnippets(state: SearchState, ids: string[], snippets: Record<string, string>): void {
  for (const message of state.searchResultMessages) {
    if (!ids.includes(message.id)) continue;
    message.snippet = snippets[message.id] || (message.body ?? '').slice(0, LONGEST_BEGINNING);
  }
}
