/** Shows the feelings in a draft as floating emoji and as the colour of the composer's outline. */
import { FEELING_COLOR } from '../../../ui/feelings/lexicon/feelings';
import { feelingOfEmoji, moodOf, scanFeelings } from '../../../ui/feelings/lexicon/scan';
import { emitEmoji } from '../../../ui/feelings/motion/floating_emoji';

const CHARACTERS: Record<string, string> = { nbsp: ' ', amp: '&', lt: '<', gt: '>' };
/** The greatest length of a typed character: an emoji has two UTF-16 units. Longer changes were pasted. */
const MAX_TYPED = 2;
const LONGEST_PHRASE = 48;
const IN_WORD = /[\p{L}\p{N}'_]$/u;

/** Returns the text of a draft without markup. Needs no HTML parser, because it runs on each keystroke. */
export function draftText(draftHtml: string | undefined): string {
  return (draftHtml ?? '')
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(nbsp|amp|lt|gt);/g, (_, name) => CHARACTERS[name]);
}

/** Shows a floating emoji when the user types one, or finishes a word for a feeling, such as "happy". */
export function feelTyping(old: string, now: string, caret: Range): void {
  const emoji = findTypedFeeling(old, now);
  if (!emoji) return;
  const { x, y } = findCaretPoint(caret);
  emitEmoji(emoji, x, y, 2);
}

export function findTypedFeeling(old: string, now: string): string | undefined {
  const typed = now.slice(old.length);
  if (!typed || typed.length > MAX_TYPED || !now.startsWith(old)) return undefined;
  const match = feelingOfEmoji(typed);
  if (match) return match.emoji;
  if (IN_WORD.test(typed)) return undefined;
  const before = old.slice(-LONGEST_PHRASE);
  return scanFeelings(before).find(({ end }) => end === before.length)?.f.emoji;
}

/** Returns the position of the caret, or of the character before it if the caret has no rectangle. */
function findCaretPoint(caret: Range): { x: number; y: number } {
  const { startContainer, startOffset } = caret;
  const typed = caret.cloneRange();
  typed.setStart(startContainer, Math.max(startOffset - 1, 0));
  const boxes = [caret, typed].map(range => range.getBoundingClientRect());
  const box = boxes.find(({ width, height }) => width || height);
  if (box) return { x: box.right, y: box.top };
  const field = startContainer instanceof Element ? startContainer : startContainer.parentElement!;
  const { left, top } = field.getBoundingClientRect();
  return { x: left + 40, y: top };
}

/** Returns the colour of the outline around a draft, which shows the feeling that the draft expresses. */
export function moodOutline(text: string): string {
  const mood = moodOf(text);
  return mood ? `color-mix(in srgb, ${FEELING_COLOR[mood]} 85%, transparent)` : 'transparent';
}
