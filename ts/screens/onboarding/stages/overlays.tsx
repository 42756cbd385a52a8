/** Overlays that cover the whole onboarding for a moment. */
import { motion } from 'motion/react';
import { type ReactNode, useEffect, useRef } from 'react';
import type { Win } from '../flow';
import { Confetti, DrawnCheck } from '../kit/celebration';
import { Spinner } from '../kit/texts';
import styles from './overlays.module.css';

/**
 * Shorter than the 2000 ms given to the confetti, so `onFinish` comes before that time is up.
 */
const SUCCESS_MS = 1650;

/** Calls `onFinish` once, after a while or at the first click. */
export function SuccessOverlay({ win, onFinish }: { win: Win; onFinish: () => void }) {
  // A ref changes at once and without a new render, so a click and the timer can't both call
  // `onFinish`.
  const isFinished = useRef(false);
  const finish = () => {
    if (isFinished.current) return;
    isFinished.current = true;
    onFinish();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the timer starts only once
  useEffect(() => {
    // The timer keeps the `finish` of the first render, so it calls the `onFinish` that was passed
    // then. After a click it may still fire, and the ref stops it.
    const timer = setTimeout(finish, SUCCESS_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Cover onClick={finish}>
      <Confetti count={44} durationMs={2000} />
      <DrawnCheck size={96} />
      <motion.div
        role="status"
        initial={{ opacity: 0, y: 10 }}
        animate={{ opacity: 1, y: 0 }}
        transition={{ delay: 0.45, duration: 0.26 }}
      >
        <h2 className={styles.won}>{win.title}</h2>
        {win.subtitle && <p className={styles.subtitle}>{win.subtitle}</p>}
      </motion.div>
    </Cover>
  );
}

/**
 * Has no click handler and no timer, so it stays until the parent removes it.
 */
export function RestoringOverlay() {
  return (
    <Cover>
      <div role="status" className={styles.restoring}>
        <Spinner size={36} />
        <h2>Restoring your account</h2>
        <p className={styles.subtitle}>Getting your profile from the network…</p>
      </div>
    </Cover>
  );
}

/**
 * The shared backdrop of both overlays. The fade on `exit` plays only if the parent removes the
 * overlay inside an `AnimatePresence`.
 */
function Cover({ onClick, children }: { onClick?: () => void; children: ReactNode }) {
  return (
    <motion.div
      className={styles.cover}
      initial={{ opacity: 0 }}
      animate={{ opacity: 1, transition: { duration: 0.18 } }}
      exit={{ opacity: 0, transition: { duration: 0.26 } }}
      onClick={onClick}
    >
      {children}
    </motion.div>
  );
}
