import { useStatusUi } from '../status_ui';
import styles from './composers.module.css';

/** The line below the status that the user is writing: a hint, the progress or an error. */
export function PostingLine({ error = '' }: { error?: string }) {
  const { isPosting } = useStatusUi().draft;
  const usual = isPosting ? 'Posting status…' : 'Your contacts see it for 24 hours';
  return (
    <p className={styles.line} role="status">
      {error || usual}
    </p>
  );
}
