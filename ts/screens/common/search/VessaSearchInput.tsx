/*
 * Joins the shared search field to the store for one kind of search. `useSearchField` supplies the
 * text and the key handling, and `SearchBox` draws them. The text lives in the store and would
 * outlast this component, so an effect removes it at the end.
 */
import { useEffect } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getConversationsCount } from '../../../store/conversations/list';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import type { SearchType } from '../../../store/search/run_search';
import { clearSearch } from '../../../store/search/slice';
import { useLeftOverlayModeType } from '../../../store/section/selectors';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { SearchBox } from './SearchBox';
import styles from './search.module.css';
import { useSearchField } from './use_search_field';

/**
 * The search field above a list of contacts, for example when inviting members. Clears its search when it is
 * unmounted.
 */
export function VessaSearchInput({ searchType }: { searchType: SearchType }) {
  const field = useSearchField(searchType);
  const isForNewGroup = useLeftOverlayModeType() === 'closed-group';
  const hasNobodyToFind = useAppSelector(getConversationsCount) <= 1;
  const dispatch = useAppDispatch();
  useEffect(() => {
    // This cleanup also runs when `searchType` changes, and then still sees the old type.
    return () =>
      dispatch((_, getState) => {
        // Reads the state at the moment of cleanup, because a search of another type may have
        // replaced this one by then and must survive.
        if (getState().search.searchType === searchType) dispatch(clearSearch());
      });
  }, [dispatch, searchType]);
  // Must stay below the hooks, since React needs the same hooks in every render and the count can
  // change.
  if (hasNobodyToFind) return null;
  return (
    <SearchBox
      field={field}
      className={searchType === 'create-group' ? styles.field : styles.filledField}
      placeholder={tr(isForNewGroup ? 'searchContacts' : 'search')}
      dataTestId="search-contacts"
      sign={<LucideIcon unicode={LUCIDE_ICONS_UNICODE.SEARCH} iconSize="medium" />}
      cross={<LucideIcon unicode={LUCIDE_ICONS_UNICODE.X} iconSize="medium" />}
      clearLabel={tr('clear')}
    />
  );
}
