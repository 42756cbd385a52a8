/*
 * Cuts a text into plain strings and tinted, clickable spans that together still read as the
 * original text. `MessageBody` hands this function to `AddMentions`, so it gets only what lies
 * between mentions and links.
 */
import type { MouseEvent, ReactNode } from 'react';
import { FEELING_COLOR } from '../../../ui/feelings/lexicon/feelings';
import { type FeelingHit, scanFeelings } from '../../../ui/feelings/lexicon/scan';
import { emitEmoji } from '../../../ui/feelings/motion/floating_emoji';
import styles from './message_text.module.css';

/** Tints words for feelings, such as "happy". Emoji are not tinted. */
export function renderFeelings(text: string): ReactNode {
  const words = scanFeelings(text).filter(
    ({ start, end, f }) => text.slice(start, end) !== f.emoji,
  );
  // End of the last word handled. Hits must come in text order without overlap, or text would be
  // repeated. With a hit at 3 to 8, "so happy now" becomes "so ", "happy" and " now".
  let rest = 0;
  const pieces = words.flatMap(({ start, end, f }) => {
    const before = text.slice(rest, start);
    rest = end;
    return [before, <FeelingWord key={start} text={text.slice(start, end)} f={f} />];
  });
  return [...pieces, text.slice(rest)];
}

function FeelingWord({ text, f: { emoji, feeling } }: { text: string; f: FeelingHit['f'] }) {
  const play = ({ currentTarget }: MouseEvent) => {
    const { left, top, width } = currentTarget.getBoundingClientRect();
    // Starts at the middle of the word's top edge.
    emitEmoji(emoji, left + width / 2, top, 3);
  };
  const tint = `color-mix(in srgb, ${FEELING_COLOR[feeling]} 22%, transparent)`;
  return (
    // biome-ignore lint/a11y: the effect is only decoration
    <span className={styles.feeling} style={{ background: tint }} onClick={play}>
      {text}
    </span>
  );
}
