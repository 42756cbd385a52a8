import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import {
  type ComponentProps,
  type CSSProperties,
  type FocusEvent,
  type ReactNode,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { ErrorBoundary } from '../ErrorBoundary';
import { useStill } from './use_still';

interface VirtualRowsProps extends Omit<ComponentProps<'div'>, 'children'> {
  /** React keys, one for each row. */
  keys: readonly string[];
  /** In pixels. */
  rowHeight: number | ((index: number) => number);
  /** Renders a row. The row's element needs the style `place`. */
  children: (index: number, place: CSSProperties) => ReactNode;
  /** Rendered below the last row. */
  foot?: ReactNode;
  /** How long the rows keep their places after a click on one. */
  stillAfterClickMs?: number;
}

/**
 * Renders only the visible rows, because some lists have thousands. If the style limits the height of the
 * list, the list itself scrolls. Otherwise the element around it does.
 *
 * While the user is choosing a row, the rows keep their order, and new ones wait. The row that had the focus last
 * is always rendered, so that it keeps the focus, or gets it back when its menu closes.
 */
export function VirtualRows({
  keys,
  rowHeight,
  children,
  foot,
  stillAfterClickMs,
  ...scroller
}: VirtualRowsProps) {
  const element = useRef<HTMLDivElement>(null);
  const order = useOrder(keys, useStill(keys, element, stillAfterClickMs));
  const [focused, setFocused] = useState<string>();
  const [distance, setDistance] = useState(0);
  useLayoutEffect(() => setDistance(measureDistance(element.current)));
  const rows = useVirtualizer({
    count: order.length,
    getScrollElement: () => findScroller(element.current),
    scrollMargin: distance,
    estimateSize: place => (typeof rowHeight === 'number' ? rowHeight : rowHeight(order[place])),
    getItemKey: place => keys[order[place]],
    overscan: 5,
    rangeExtractor: range => {
      const places = defaultRangeExtractor(range);
      const place = focused === undefined ? -1 : order.findIndex(index => keys[index] === focused);
      return place < 0 || places.includes(place)
        ? places
        : [...places, place].sort((one, other) => one - other);
    },
  });
  const noteFocus = ({ target, currentTarget }: FocusEvent) => {
    const row = [...currentTarget.children].findIndex(child => child.contains(target));
    setFocused(rows.getVirtualItems()[row]?.key as string);
  };
  return (
    <div {...scroller} ref={element}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only notes which row has the focus */}
      <div style={{ position: 'relative', height: rows.getTotalSize() }} onFocus={noteFocus}>
        {rows.getVirtualItems().map(({ key, index: place, start, size }) => (
          <ErrorBoundary key={key} name="row">
            {children(order[place], {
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

/** Returns the indexes of the rows in the order in which they are shown. */
function useOrder(keys: readonly string[], shown: readonly string[]): readonly number[] {
  return useMemo(() => {
    if (shown === keys) return keys.map((_key, index) => index);
    const indexes = new Map(keys.map((key, index) => [key, index]));
    return shown.flatMap(key => indexes.get(key) ?? []);
  }, [keys, shown]);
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
