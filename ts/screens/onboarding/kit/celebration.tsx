/** Animations for a successful step. */
import { motion } from 'motion/react';
import { type CSSProperties, useState } from 'react';
import styles from './celebration.module.css';

const COLORS = ['#ff5a5f', '#ffb400', '#34c759', '#30b0ff', '#5e5ce6', '#ff6ac1', '#ffd60a'];

/**
 * The disc springs up from 0.4 of its size while the check mark waits 0.2 s and is then drawn in
 * 0.35 s. Its opacity jumps from 0 to 1 at the same 0.2 s, because the round line cap could
 * otherwise show as a dot before the drawing starts.
 */
export function DrawnCheck({ size }: { size: number }) {
  return (
    <motion.svg
      aria-hidden
      width={size}
      height={size}
      viewBox="0 0 96 96"
      initial={{ scale: 0.4 }}
      animate={{ scale: 1 }}
      transition={{ type: 'spring', damping: 12, stiffness: 220 }}
    >
      <circle cx="48" cy="48" r="44" fill="var(--zl-success)" />
      <motion.path
        d="M29 50 L42 63 L68 35"
        fill="none"
        stroke="#ffffff"
        strokeWidth={8}
        strokeLinecap="round"
        strokeLinejoin="round"
        initial={{ pathLength: 0, opacity: 0 }}
        animate={{ pathLength: 1, opacity: 1 }}
        transition={{ delay: 0.2, duration: 0.35, opacity: { delay: 0.2, duration: 0 } }}
      />
    </motion.svg>
  );
}

/** Confetti that falls once. Clicks go through it. */
export function Confetti({
  count = 70,
  durationMs = 4200,
}: {
  count?: number;
  durationMs?: number;
}) {
  // The initializer runs only on mount, so a new render keeps the pieces instead of making them
  // jump. A later change of `count` or `durationMs` therefore has no effect.
  const [pieces] = useState(() =>
    Array.from({ length: count }, (_, index) => drawPiece(index, durationMs)),
  );
  return (
    <div aria-hidden className={styles.confetti}>
      {pieces.map((style, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: drawn once
        <span key={index} style={style} />
      ))}
    </div>
  );
}

/**
 * With the default 4200 ms, a piece falls for 2520 to 4200 ms after a delay of up to 300 ms, so
 * the last one is done within 4500 ms.
 */
function drawPiece(index: number, durationMs: number): CSSProperties {
  const between = (from: number, to: number) => from + Math.random() * (to - from);
  return {
    left: `${between(0, 100)}%`,
    width: between(6, 12),
    height: between(8, 16),
    background: COLORS[index % COLORS.length],
    animationDuration: `${between(0.6, 1) * durationMs}ms`,
    animationDelay: `${between(0, 300)}ms`,
    '--drift': `${between(-15, 15)}cqw`,
    '--spin': `${between(-720, 720)}deg`,
  } as CSSProperties;
}
