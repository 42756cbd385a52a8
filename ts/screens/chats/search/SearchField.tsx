/*
 * Sets up the shared `SearchBox` for searching chats and messages; it keeps no state itself, but
 * hands the box the field that `useSearchField` returns for `global`.
 */
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { SearchBox } from '../../common/search/SearchBox';
import { useSearchField } from '../../common/search/use_search_field';
import styles from './search.module.css';

/** Searches all chats. Keeps its text while another section is open. */
export function SearchField() {
  return (
    <SearchBox
      field={useSearchField('global')}
      className={styles.field}
      placeholder="Search chats and messages"
      dataTestId="search-input"
      sign={<ZeltoIcon icon="search" size={20} />}
      cross={<ZeltoIcon icon="close" size={18} />}
      clearLabel="Clear search"
    />
  );
}
