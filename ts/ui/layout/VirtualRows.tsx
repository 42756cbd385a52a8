import { useVirtualizer } from '@tanstack/react-virtual';
import {
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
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

/**
 * However many rows there are, only those in sight are drawn: some people know thousands. Scrolls, unless
 * its style lets it grow; then it moves with the part of the page around it that scrolls.
 */
export function VirtualRows({ keys, rowHeight, children, foot, ...scroller }: VirtualRowsProps) {
  const element = useRef<HTMLDivElement>(null);
  const [distance, setDistance] = useState(0);
  useLayoutEffect(() => setDistance(measureDistance(element.current)));
  const rows = useVirtualizer({
    count: keys.length,
    getScrollElement: () => findScroller(element.current),
    scrollMargin: distance,
    estimateSize: index => (typeof rowHeight === 'number' ? rowHeight : rowHeight(index)),
    getItemKey: index => keys[index],
    overscan: 5,
  });
  return (
    <div {...scroller} ref={element}>
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start, size }) => (
          <ErrorBoundary key={key} name="row">
            {children(index, {
              position: 'absolute',
              insetInline: 0,
              top: start - distance,
              height: size,
            })}
          </ErrorBoundary>
        ))}
      </div>
      {foot}
    </div>
  );
}

function findScroller(list: HTMLElement | null): HTMLElement | null {
  let element = list;
  while (element && getComputedStyle(element).overflowY === 'visible')
    element = element.parentElement;
  return element;
}

/** From the beginning of what scrolls. */
function measureDistance(list: HTMLElement | null): number {
  const scroller = findScroller(list);
  if (!list || !scroller || scroller === list) return 0;
  const top = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  return Math.round(top + scroller.scrollTop);
}
