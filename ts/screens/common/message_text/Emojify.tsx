/*
 * Wraps its children in a span whose font size follows from a size class that the caller has
 * already chosen.
 */
import type { ReactNode } from 'react';
import type { EmojiSizeClass } from '../../../ui/emoji/emoji_size';
import styles from './message_text.module.css';

/**
 * Sizes are relative to the inherited font, and `default` adds no inline style.
 */
const STYLES = {
  jumbo: { fontSize: '2em', lineHeight: 1.3 },
  large: { fontSize: '1.8em', lineHeight: 1.3 },
  medium: { fontSize: '1.5em', lineHeight: 1.3 },
  small: { fontSize: '1.1em' },
  default: undefined,
};

interface EmojifyProps {
  sizeClass: EmojiSizeClass | 'default';
  children: ReactNode;
}

export function Emojify({ sizeClass, children }: EmojifyProps) {
  return (
    <span className={styles.sized} style={STYLES[sizeClass]}>
      {children}
    </span>
  );
}
