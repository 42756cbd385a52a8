import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import styles from './split_view.module.css';

const MIN_HEIGHT_TOP = 200;
const MIN_HEIGHT_BOTTOM = 0;
const FIRST_SHARE = 0.64;

interface SplitViewContainerProps {
  top: ReactNode;
  bottom: ReactNode;
  /** Hides the upper part. */
  disableTop: boolean;
}

/** Two parts above each other, separated by an edge that can be dragged. */
export function SplitViewContainer({ top, bottom, disableTop }: SplitViewContainerProps) {
  const container = useRef<HTMLDivElement>(null);
  const divider = useRef<HTMLDivElement>(null);
  /** The position of the pointer at the last drag event. */
  const lastY = useRef<number>(undefined);
  const [height, setHeight] = useState(() =>
    Math.max(MIN_HEIGHT_TOP, Math.round(window.innerHeight * FIRST_SHARE)),
  );

  const dragTo = (y: number) => {
    if (lastY.current === undefined) return;
    const distance = y - lastY.current;
    lastY.current = y;
    const most = (container.current?.clientHeight ?? 0) - MIN_HEIGHT_BOTTOM;
    setHeight(known => Math.max(MIN_HEIGHT_TOP, Math.min(known + distance, most)));
  };

  useEffect(() => {
    const keepInView = () => {
      const edge = divider.current?.getBoundingClientRect().top ?? 0;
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
          <div
            ref={divider}
            className={styles.divider}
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
