/*
 * Spreads the distinct emoji of all unread texts across the messages area, one after another, and
 * plays at most one screen effect. Does nothing under reduced motion.
 */
import { effectFor } from '../../../ui/feelings/lexicon/vibe';
import { reduceMotion } from '../../../ui/feelings/motion/emotion_layer';
import { emitEmoji } from '../../../ui/feelings/motion/floating_emoji';
import { playScreenEffect } from '../../../ui/feelings/motion/screen_effect';
import { messagesArea } from '../timeline/message_elements';
import { listEmoji } from './use_arrival';

const MAX_EMOJI = 6;
const DELAY_MS = 120;

/** Plays the emoji and the effect of unread messages. `texts` begins with the oldest message. */
export function releaseUnread(texts: string[]): void {
  const area = messagesArea();
  if (reduceMotion() || !area) return;
  const { left, top, width, height } = area.getBoundingClientRect();
  const emojis = listEmoji(texts.join(' ')).slice(0, MAX_EMOJI);
  for (const [index, emoji] of emojis.entries()) {
    // Three emoji get the places 0, 0.5 and 1, so 18%, 50% and 82% of the width. A single one is
    // centred, which also avoids dividing by zero.
    const place = emojis.length === 1 ? 0.5 : index / (emojis.length - 1);
    const x = left + width * (0.18 + 0.64 * place);
    setTimeout(() => emitEmoji(emoji, x, top + 0.78 * height, 2), index * DELAY_MS);
  }
  const effect = texts.map(effectFor).findLast(Boolean);
  if (effect) playScreenEffect(effect, area);
}
