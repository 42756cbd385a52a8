/*
 * Animates golden specks on a canvas in an endless cycle, or draws them once and leaves them still
 * if motion is to be reduced.
 */
import { useEffect, useRef } from 'react';
import { reduceMotion } from '../../../ui/feelings/motion/emotion_layer';
import styles from './feelings.module.css';
import { drawSpecks, makeSpecks } from './gold_dust';

const CYCLE_MS = 14_000;

export function GoldDust({ count = 34 }: { count?: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d')!;
    const specks = makeSpecks(count);
    const isStill = reduceMotion();
    const start = performance.now();
    let frame = 0;
    const draw = () => {
      const ratio = window.devicePixelRatio || 1;
      const { clientWidth: width, clientHeight: height } = element;
      // Setting the size of a canvas erases it and resets its transform, so this is done only
      // after a change.
      if (element.width !== Math.round(width * ratio)) {
        element.width = Math.round(width * ratio);
        element.height = Math.round(height * ratio);
      }
      // Lets `drawSpecks` count in CSS pixels: at a ratio of 2, a width of 300 fills 600 canvas
      // pixels.
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      context.clearRect(0, 0, width, height);
      // Runs from 0 up to 1 and starts again: 21,000 ms after the start it is 0.5.
      const time = isStill ? 0 : ((performance.now() - start) / CYCLE_MS) % 1;
      drawSpecks(context, specks, { width, height, time });
      if (!isStill) frame = requestAnimationFrame(draw);
    };
    draw();
    return () => cancelAnimationFrame(frame);
  }, [count]);
  return <canvas ref={canvas} className={styles.dust} aria-hidden />;
}
