/** Texts for empty lists of people. */
import { tr } from '../../../localization/locale_tools';
import { useAppSelector } from '../../../store/hooks';
import { getAnsweredQuery } from '../../../store/search/results';
import styles from './search.module.css';

export const NoResultsForSearch = ({ searchTerm }: { searchTerm: string }) => (
  <p className={styles.nothing} dir="auto">
    {tr('searchMatchesNoneSpecific', { query: searchTerm })}
  </p>
);

/**
 * Says that the search in the chat list has found nothing. Names the last search that has ended, even if a
 * newer one is running. Returns null if none has ended yet.
 */
export function NothingFound() {
  const answeredQuery = useAppSelector(getAnsweredQuery);
  return answeredQuery === undefined ? null : <NoResultsForSearch searchTerm={answeredQuery} />;
}

export const NoContacts = () => <p className={styles.nobody}>{tr('contactNone')}</p>;
export const NoGroupMembers = () => <p className={styles.nobody}>{tr('groupMembersNone')}</p>;
