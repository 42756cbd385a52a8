/*
 * Wraps its content in a `div` that carries the flashing class while `highlight` is true, and
 * passes all other attributes, children included, on to that element.
 */
import type { HTMLAttributes } from 'react';
import styles from './content.module.css';

interface MessageHighlighterProps extends HTMLAttributes<HTMLDivElement> {
  highlight: boolean;
}

/** Flashes its content each time `highlight` becomes true. */
export function MessageHighlighter({ highlight, className, ...others }: MessageHighlighterProps) {
  // With no class left, the attribute is omitted instead of being set to an empty string.
  const classNames = [className, highlight && styles.flashing].filter(Boolean).join(' ');
  return <div {...others} className={classNames || undefined} />;
}
