/** Selectors for the lists of search results. */
import sortBy from 'lodash/sortBy.js';
import { tr } from '../../localization/locale_tools';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { isDeclined } from '../conversations/contacts';
import { getConversationLookup } from '../conversations/list';
import type { ReduxConversationType } from '../conversations/lookup';
import { createSelector } from '../create_selector';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import { getOurNumber } from '../user/selectors';
import type { SearchType } from './run_search';
import type { MessageResultProps } from './slice';

/** An entry in the list of results. A string is a heading. */
export type SearchResultListItem = string | { contactConvoId: string } | MessageResultProps;

const getSearch = (state: InboxState) => state.search;
export const getQuery = (state: InboxState) => state.search.query;
export const getAnsweredQuery = (state: InboxState) => state.search.answeredQuery;
export const getRequestedSnippetIds = (state: InboxState) => state.search.requestedSnippetIds;

/** Returns the search text if the current search is of this type, else undefined. */
export const useSearchTermForType = (searchType: SearchType) =>
  useAppSelector(({ search }) => (search.searchType === searchType ? search.query : undefined));
export const useIsSearchingForType = (searchType: SearchType) =>
  Boolean(useSearchTermForType(searchType)?.trim());

/** Returns the found conversations. Leaves out those that were never active, except for Note to Self. */
const getShownConversations = createSelector(
  [
    (state: InboxState) => getSearch(state).searchResultContactsAndGroups,
    getConversationLookup,
    getOurNumber,
  ],
  (ids, lookup, ourNumber) =>
    ids.flatMap(id => {
      const convo = lookup.get(id);
      return convo && (convo.activeAt || id === ourNumber) ? convo : [];
    }),
);

export const getSearchResultsContactOnly = createSelector([getShownConversations], conversations =>
  conversations.filter(convo => convo.isPrivate && !isDeclined(convo)).map(convo => convo.id),
);

export const getSearchResultsList = createSelector(
  [
    getShownConversations,
    (state: InboxState) => getSearch(state).searchResultMessages,
    getOurNumber,
  ],
  (conversations, messages, ourNumber): SearchResultListItem[] => {
    const ids = sortForList(conversations, ourNumber).map(({ id }) => ({ contactConvoId: id }));
    return [
      ...(ids.length > 0 ? [tr('vessaConversations'), ...ids] : []),
      ...(messages.length > 0 ? [tr('messages'), ...messages] : []),
    ];
  },
);

/**
 * Sorts our own conversation first, then communities and legacy groups by name, then all others. Of these,
 * conversations whose name is missing or begins with a digit come last.
 */
function sortForList(conversations: ReduxConversationType[], ourNumber: string) {
  const us = conversations.filter(convo => convo.id === ourNumber);
  const others = conversations.filter(convo => convo.id !== ourNumber);
  const groups = others.filter(convo => convo.type === ConversationTypeEnum.GROUP);
  const rest = others.filter(convo => convo.type !== ConversationTypeEnum.GROUP);
  const isNumbered = (convo: ReduxConversationType) => /^(\d|$)/.test(getName(convo));
  return [
    ...us,
    ...sortBy(groups, convo => getName(convo).toLowerCase() || '\uffff'),
    ...rest.filter(convo => !isNumbered(convo)),
    ...sortBy(rest.filter(isNumbered), convo => getName(convo) || convo.id),
  ];
}

const getName = (convo: ReduxConversationType) =>
  convo.nickname || convo.displayNameInProfile || '';
