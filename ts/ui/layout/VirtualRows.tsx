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
  /** React keys, one for each row. */
  keys: readonly string[];
  /** In pixels. */
  rowHeight: number | ((index: number) => number);
  /** Renders a row. The row's element needs the style `place`. */
  children: (index: number, place: CSSProperties) => ReactNode;
  /** Rendered below the last row. */
  foot?: ReactNode;
}

/**
 * Renders only the visible rows, because some lists have thousands. If the style limits the height of the
 * list, the list itself scrolls. Otherwise the element around it does.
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

/** Returns the distance between the start of the scrolling element and the list. */
function measureDistance(list: HTMLElement | null): number {
  const scroller = findScroller(list);
  if (!list || !scroller || scroller === list) return 0;
  const top = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  return Math.round(top + scroller.scrollTop);
}
