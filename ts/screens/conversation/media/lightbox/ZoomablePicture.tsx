import { type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { Picture } from '../../../common/Picture';
import styles from './lightbox.module.css';
import {
  type Frame,
  moveTo,
  type Point,
  type View,
  WHOLE,
  zoomByDoubleClick,
  zoomByWheel,
} from './zoom';

/** Pictures with more pixels are not shown. The limit is high enough for the photos of nearly all cameras. */
const MAX_PIXELS = 110_000_000;

interface ZoomablePictureProps {
  url: string;
  /** Called if the picture can't be shown. */
  onError: () => void;
}

/** A double click, or the mouse wheel with Ctrl, enlarges the picture. Then the mouse can move it. */
export function ZoomablePicture({ url, onError }: ZoomablePictureProps) {
  const area = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const [view, setView] = useState(WHOLE);
  /** The distance from the picture's position to the pointer at the start of a drag. */
  const [grip, setGrip] = useState<Point>();
  const hasMoved = useRef(false);

  const change = (
    event: { clientX: number; clientY: number },
    zoom: (view: View, pointer: Point, frame: Frame) => View,
  ) => {
    const { left, top, width, height } = area.current!.getBoundingClientRect();
    const pointer = {
      x: event.clientX - left - width / 2,
      y: event.clientY - top - height / 2,
    };
    const { offsetWidth, offsetHeight } = picture.current!;
    const frame = {
      picture: { width: offsetWidth, height: offsetHeight },
      area: { width, height },
    };
    setView(before => zoom(before, pointer, frame));
  };
  const turnWheel = useEffectEvent((event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    // Keep the browser from zooming the whole window.
    event.preventDefault();
    event.stopPropagation();
    change(event, (before, pointer, frame) => zoomByWheel(before, event.deltaY, pointer, frame));
  });
  useEffect(() => {
    const element = area.current!;
    const listener = (event: WheelEvent) => turnWheel(event);
    // React's wheel listeners are passive, so they can't call `preventDefault`.
    element.addEventListener('wheel', listener, { passive: false });
    return () => element.removeEventListener('wheel', listener);
  }, []);

  const startDrag = (event: MouseEvent) => {
    hasMoved.current = false;
    if (view.scale === 1) return;
    event.preventDefault();
    event.stopPropagation();
    setGrip({ x: event.clientX - view.x, y: event.clientY - view.y });
  };
  const drag = (event: MouseEvent) => {
    if (!grip) return;
    hasMoved.current = true;
    const place = { x: event.clientX - grip.x, y: event.clientY - grip.y };
    change(event, (before, _, frame) => moveTo(before, place, frame));
  };
  const endDrag = () => setGrip(undefined);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the mouse can move the picture
    <div
      ref={area}
      className={styles.zoomArea}
      data-is-zoomed={view.scale > 1}
      data-is-dragged={grip !== undefined}
      onMouseDown={startDrag}
      onMouseMove={drag}
      onMouseUp={endDrag}
      onMouseLeave={endDrag}
      onClickCapture={event => {
        // The click at the end of a drag must not close the viewer.
        if (hasMoved.current) event.stopPropagation();
      }}
    >
      <Picture
        ref={picture}
        src={url}
        alt={AriaLabels.imageSentInConversation}
        className={styles.shown}
        maxPixels={MAX_PIXELS}
        onError={onError}
        style={{
          transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})`,
        }}
        onDoubleClick={event => {
          event.stopPropagation();
          change(event, zoomByDoubleClick);
        }}
      />
    </div>
  );
}
