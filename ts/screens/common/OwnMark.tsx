import { tr } from '../../localization/locale_tools';
import styles from './own_mark.module.css';

/** The mark beside the name "Note to Self". A contact could choose the same name, but not this mark. */
export const OwnMark = () => <span className={styles.mark}>{tr('you')}</span>;
