/** Texts for empty lists of people. */
import { tr } from '../../../localization/locale_tools';
import styles from './search.module.css';

export const NoResultsForSearch = ({ searchTerm }: { searchTerm: string }) => (
  <p className={styles.nothing} dir="auto">
    {tr('searchMatchesNoneSpecific', { query: searchTerm })}
  </p>
);

export const NoContacts = () => <p className={styles.nobody}>{tr('contactNone')}</p>;
export const NoGroupMembers = () => <p className={styles.nobody}>{tr('groupMembersNone')}</p>;
