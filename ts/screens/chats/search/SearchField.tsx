import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { useSearchField } from '../../common/search/use_search_field';
import styles from './search.module.css';

/** Over all chats. Whoever comes back to them finds the text beside its results. */
export function SearchField() {
  const { input, text, change, clearOrLeave } = useSearchField('global');
  return (
    <div className={styles.field}>
      <ZeltoIcon icon="search" size={20} />
      <input
        ref={input}
        dir={text ? 'auto' : undefined}
        value={text}
        placeholder="Search chats and messages"
        data-testid="search-input"
        onChange={event => change(event.target.value)}
        onKeyDown={clearOrLeave}
      />
      {text && (
        <button type="button" tabIndex={-1} aria-label="Clear search" onClick={() => change('')}>
          <ZeltoIcon icon="close" size={18} />
        </button>
      )}
    </div>
  );
}
