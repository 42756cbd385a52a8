import { useLayoutEffect, useRef, useState } from 'react';
import type { StatusText } from '../../../messaging/statuses/store';
import styles from './text_attachment.module.css';
import { getBackgroundColor, getHexFromNumber, getTextLook } from './text_style';

const STAGE = { width: 720, height: 1280 };
const FIRST_SCALE = 0.3;
const SMALLEST_SCALE = 0.01;
const MARGINS = { withBox: 36, withoutBox: 56 };

/** Renders a text status at a fixed size, then scales it to its container. */
export function TextAttachment({ status }: { status: StatusText }) {
  const { box, scale } = useScale();
  return (
    <div ref={box} className={styles.frame}>
      <div
        className={styles.stage}
        style={{
          ...STAGE,
          background: getBackgroundColor(status),
          transform: `translate(-50%, -50%) scale(${scale})`,
        }}
      >
        {status.text && <TextBox status={status} />}
      </div>
    </div>
  );
}

function TextBox({ status }: { status: StatusText }) {
  const { text, textBackgroundColor: boxColor } = status;
  return (
    <div
      dir="auto"
      className={styles.text}
      style={{
        ...getTextLook(status),
        marginInline: boxColor ? MARGINS.withBox : MARGINS.withoutBox,
        background: boxColor && getHexFromNumber(boxColor),
      }}
    >
      {text}
    </div>
  );
}

function useScale() {
  const box = useRef<HTMLDivElement>(null);
  const [scale, setScale] = useState(FIRST_SCALE);
  useLayoutEffect(() => {
    const element = box.current!;
    const measure = () => {
      const { clientWidth, clientHeight } = element;
      const fitting = Math.min(clientWidth / STAGE.width, clientHeight / STAGE.height);
      setScale(fitting || SMALLEST_SCALE);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { box, scale };
}
