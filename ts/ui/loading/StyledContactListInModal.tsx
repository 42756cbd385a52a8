import type { ComponentProps } from 'react';
import styles from './loading.module.css';

/** The box in which dialogs list contacts. */
export function StyledContactListInModal(props: ComponentProps<'div'>) {
  return <div {...props} className={styles.contactList} />;
}
