/*
 * Small text parts that the stages and buttons share. The outer element of an error, with the role
 * `alert`, stays mounted while messages come and go inside it, so that screen readers notice a
 * message that is inserted later.
 */
import { AnimatePresence, motion } from 'motion/react';
import { type ReactNode, useRef } from 'react';
import { Icon } from './Icon';
import styles from './kit.module.css';

/** Shows an error and scrolls to it, since it may be outside the visible part of a small window. */
export function ErrorText({ error }: { error?: string }) {
  const place = useRef<HTMLDivElement>(null);
  // `AnimatePresence` keeps a removed message mounted until it has collapsed, and
  // `initial={false}` shows an error that exists on mount without animation. Scrolling waits for
  // the end of the animation, because the message has no height at its start.
  return (
    <div ref={place} role="alert" className={styles.errorPlace}>
      <AnimatePresence initial={false}>
        {error && (
          <motion.div
            className={styles.error}
            initial={{ height: 0, opacity: 0 }}
            animate={{ height: 'auto', opacity: 1 }}
            exit={{ height: 0, opacity: 0 }}
            transition={{ duration: 0.2 }}
            onAnimationComplete={() =>
              place.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
            }
          >
            <p>
              <Icon name="error" size={18} />
              {error}
            </p>
          </motion.div>
        )}
      </AnimatePresence>
    </div>
  );
}

export function Footnote({ color, children }: { color?: string; children: ReactNode }) {
  return (
    <p className={styles.footnote} style={{ color }}>
      {children}
    </p>
  );
}

export function Spinner({ size = 16, color }: { size?: number; color?: string }) {
  return (
    <span aria-hidden className={styles.spinner} style={{ width: size, height: size, color }} />
  );
}
