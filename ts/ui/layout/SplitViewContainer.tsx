import {
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import styles from './split_view.module.css';

const MIN_HEIGHT_TOP = 200;
const MIN_HEIGHT_BOTTOM = 0;
const FIRST_SHARE = 0.64;
/** How many pixels an arrow key moves the edge. */
const KEY_STEPS: Readonly<Record<string, number>> = { ArrowUp: -40, ArrowDown: 40 };

interface SplitViewContainerProps {
  top: ReactNode;
  bottom: ReactNode;
  /** Hides the upper part. */
  disableTop: boolean;
  /** The name of the edge for screen readers. */
  edgeLabel: string;
}

/** Two parts above each other, separated by an edge that the pointer and the arrow keys move. */
export function SplitViewContainer({
  top,
  bottom,
  disableTop,
  edgeLabel,
}: SplitViewContainerProps) {
  const container = useRef<HTMLDivElement>(null);
  const divider = useRef<HTMLDivElement>(null);
  /** The position of the pointer at the last drag event. */
  const lastY = useRef<number>(undefined);
  /**
   * The height of the upper part. 0 until it is first shown, and again if the window is resized while it is
   * hidden.
   */
  const [height, setHeight] = useState(0);
  if (!disableTop && height === 0) {
    setHeight(Math.max(MIN_HEIGHT_TOP, Math.round(window.innerHeight * FIRST_SHARE)));
  }

  const dragTo = (y: number) => {
    if (lastY.current === undefined) return;
    const distance = y - lastY.current;
    lastY.current = y;
    moveEdge(distance);
  };
  const moveEdge = (distance: number) => {
    const space = container.current?.clientHeight ?? 0;
    const most = space - MIN_HEIGHT_BOTTOM;
    // In a zoomed window there is little space, so the upper part may shrink to half of it.
    const least = Math.min(MIN_HEIGHT_TOP, space / 2);
    setHeight(known => Math.max(least, Math.min(Math.min(known, most) + distance, most)));
  };
  const moveByKey = (event: KeyboardEvent) => {
    const distance = KEY_STEPS[event.key];
    if (!distance) return;
    event.preventDefault();
    moveEdge(distance);
  };

  useEffect(() => {
    const keepInView = () => {
      if (!divider.current) {
        setHeight(0);
        return;
      }
      const edge = divider.current.getBoundingClientRect().top;
      if (edge + MIN_HEIGHT_TOP > window.innerHeight) {
        dragTo(Math.max(2 * MIN_HEIGHT_TOP, window.innerHeight / 2));
      }
    };
    window.addEventListener('resize', keepInView);
    return () => window.removeEventListener('resize', keepInView);
  });

  const isDragging = (event: PointerEvent) =>
    event.currentTarget.hasPointerCapture(event.pointerId);
  return (
    <div ref={container} className={styles.container}>
      {!disableTop && (
        <div className={styles.top} style={{ height, minHeight: `min(${height}px, 100%)` }}>
          {top}
          {/* biome-ignore lint/a11y/useSemanticElements: an hr can't contain the handle */}
          <div
            ref={divider}
            className={styles.divider}
            role="separator"
            aria-label={edgeLabel}
            aria-valuenow={Math.round((100 * height) / window.innerHeight)}
            tabIndex={0}
            onKeyDown={moveByKey}
            onPointerDown={event => {
              lastY.current = event.clientY;
              // Get the pointer's events even if it leaves the narrow edge.
              event.currentTarget.setPointerCapture(event.pointerId);
            }}
            onPointerMove={event => isDragging(event) && dragTo(event.clientY)}
          >
            <div className={styles.handle} />
          </div>
        </div>
      )}
      {bottom}
    </div>
  );
}
