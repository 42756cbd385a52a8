import { useEffect } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getConversationsCount } from '../../../store/conversations/list';
import { getAppDispatch, useAppSelector } from '../../../store/hooks';
import type { SearchType } from '../../../store/search/run_search';
import { clearSearch } from '../../../store/search/slice';
import { useLeftOverlayModeType } from '../../../store/section/selectors';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import styles from './search.module.css';
import { useSearchField } from './use_search_field';

/** Finds people for a list that reads `useContactsToInviteTo`. Its search goes with it. */
export function VessaSearchInput({ searchType }: { searchType: SearchType }) {
  const { input, text, change, clearOrLeave } = useSearchField(searchType);
  const isForNewGroup = useLeftOverlayModeType() === 'closed-group';
  const hasNobodyToFind = useAppSelector(getConversationsCount) <= 1;
  const dispatch = getAppDispatch();
  useEffect(() => {
    return () =>
      dispatch((_, getState) => {
        if (getState().search.searchType === searchType) dispatch(clearSearch());
      });
  }, [dispatch, searchType]);
  if (hasNobodyToFind) return null;
  const placeholder = tr(isForNewGroup ? 'searchContacts' : 'search');
  return (
    <div className={styles.field} data-filled={searchType !== 'create-group'}>
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.SEARCH} iconSize="medium" />
      <input
        ref={input}
        dir={text ? 'auto' : undefined}
        value={text}
        placeholder={placeholder}
        aria-label={placeholder}
        data-testid="search-contacts"
        onChange={event => change(event.target.value)}
        onKeyDown={clearOrLeave}
      />
      {text && (
        <button
          type="button"
          tabIndex={-1}
          aria-label={tr('clear')}
          onClick={() => {
            change('');
            input.current?.focus();
          }}
        >
          <LucideIcon unicode={LUCIDE_ICONS_UNICODE.X} iconSize="medium" />
        </button>
      )}
    </div>
  );
}
