/*
 * Combines the stored contacts or search results with the group's member list to offer the people
 * who can still be added.
 */
import { useMemo } from 'react';
import { PubKey } from '../../shared/pub_key';
import { getPrivateContactsPubkeys } from '../conversations/contacts';
import { useSortedGroupMembers } from '../conversations/group_hooks';
import { useAppSelector } from '../hooks';
import { useOurPkStr } from '../user/selectors';
import {
  getSearchResultsContactOnly,
  useIsSearchingForType,
  useSearchTermForType,
} from './results';
import type { SearchType } from './run_search';

/**
 * Returns the contacts who can be invited to the group. Leaves out its members and, during a search, contacts
 * who don't match.
 */
export function useContactsToInviteTo(searchType: SearchType, conversationId?: string) {
  const us = useOurPkStr();
  const isSearch = useIsSearchingForType(searchType);
  const term = useSearchTermForType(searchType);
  // Blank search text does not count as a search, so it gives the full contact list. During a
  // search, these are the results of the last answered one until new results arrive.
  const ids = useAppSelector(isSearch ? getSearchResultsContactOnly : getPrivateContactsPubkeys);
  const members = useSortedGroupMembers(conversationId);
  const contactsToInvite = useMemo(() => {
    // We are excluded too, since a search for "Note to Self" puts our own id among the results.
    const excluded = new Set([us, ...members]);
    return ids.filter(id => PubKey.is05Pubkey(id) && !excluded.has(id));
  }, [ids, members, us]);
  // `hasSearchResults` is judged after the exclusion: a search that finds only members gives
  // false.
  return {
    contactsToInvite,
    isSearch,
    searchTerm: isSearch ? term : undefined,
    hasSearchResults: isSearch && contactsToInvite.length > 0,
  };
}
