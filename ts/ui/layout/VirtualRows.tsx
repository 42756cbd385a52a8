import { useVirtualizer } from '@tanstack/react-virtual';
import { type ComponentProps, type CSSProperties, type ReactNode, useRef } from 'react';
import { ErrorBoundary } from '../ErrorBoundary';

interface VirtualRowsProps extends Omit<ComponentProps<'div'>, 'children'> {
  /** One for each row. A row that moves keeps it. */
  keys: readonly string[];
  /** Pixels. */
  rowHeight: number | ((index: number) => number);
  /** Draws a row, which takes the style that it is given. */
  children: (index: number, place: CSSProperties) => ReactNode;
  /** Below the last row. */
  foot?: ReactNode;
}

/** Scrolls. However many rows there are, only those in sight are drawn: some people know thousands. */
export function VirtualRows({ keys, rowHeight, children, foot, ...scroller }: VirtualRowsProps) {
  const element = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: keys.length,
    getScrollElement: () => element.current,
    estimateSize: index => (typeof rowHeight === 'number' ? rowHeight : rowHeight(index)),
    getItemKey: index => keys[index],
    overscan: 5,
  });
  return (
    <div {...scroller} ref={element}>
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start, size }) => (
          <ErrorBoundary key={key} name="row">
            {children(index, { position: 'absolute', insetInline: 0, top: start, height: size })}
          </ErrorBoundary>
        ))}
      </div>
      {foot}
    </div>
  );
}
