import { tr } from '../../localization/locale_tools';
import styles from './own_mark.module.css';

/** Stands beside the name of our own notes. A contact can take that name, but a name can't draw this mark. */
export const OwnMark = () => <span className={styles.mark}>{tr('you')}</span>;
