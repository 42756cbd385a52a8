/*
 * Draws a long list inside a scrolling box by placing only the visible rows, plus a few around
 * them, at computed offsets. The caller supplies the ids and a function that draws the content for
 * one id.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';
import { StyledContactListInModal } from '../../ui/loading/StyledContactListInModal';

const ROW_HEIGHT = 50;
const ROWS_AROUND = 6;

interface PeopleListProps {
  ids: string[];
  children: (id: string) => ReactNode;
}

/** A box of rows, of which only those in sight are drawn: some people know thousands. */
export function PeopleList({ ids, children }: PeopleListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: ids.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    // The id is the React key, so a row keeps its state when the list is reordered. Ids must
    // therefore be unique.
    getItemKey: index => ids[index],
    overscan: ROWS_AROUND,
  });
  // The inner box has the height of the whole list, so the scrollbar is right although few rows
  // exist. With 1000 ids at 50 pixels each it is 50000 pixels high.
  return (
    <StyledContactListInModal ref={scroller}>
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <div key={key} style={{ position: 'absolute', top: start, width: '100%' }}>
            {children(ids[index])}
          </div>
        ))}
      </div>
    </StyledContactListInModal>
  );
}
