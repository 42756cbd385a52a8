import type { ReactNode } from 'react';
import { VirtualRows } from '../layout/VirtualRows';
import styles from './contact_list.module.css';

const ROW_HEIGHT = 50;

interface StyledContactListInModalProps {
  ids: readonly string[];
  children: (id: string) => ReactNode;
}

/** The box in which dialogs list contacts. */
export function StyledContactListInModal({ ids, children }: StyledContactListInModalProps) {
  return (
    <VirtualRows className={styles.contactList} keys={ids} rowHeight={ROW_HEIGHT}>
      {(index, place) => <div style={place}>{children(ids[index])}</div>}
    </VirtualRows>
  );
}
