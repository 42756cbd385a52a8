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

/** Of the cameras that take the most. */
const MAX_PIXELS = 110_000_000;

interface ZoomablePictureProps {
  url: string;
  /** when it cannot be shown */
  onError: () => void;
}

/** The wheel with Ctrl and double clicks enlarge it, and the mouse moves it then. */
export function ZoomablePicture({ url, onError }: ZoomablePictureProps) {
  const area = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const [view, setView] = useState(WHOLE);
  /** where the pointer was pressed, from the place of the picture at that time */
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
    // the window has a zoom of its own
    event.preventDefault();
    event.stopPropagation();
    change(event, (before, pointer, frame) => zoomByWheel(before, event.deltaY, pointer, frame));
  });
  useEffect(() => {
    const element = area.current!;
    const listener = (event: WheelEvent) => turnWheel(event);
    // React's own listeners cannot cancel it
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
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys have nothing to do here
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
        // the end of a move, wherever that is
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
