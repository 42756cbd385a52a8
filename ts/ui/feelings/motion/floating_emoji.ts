/** Emoji that rise from a point and fade. */
import { flyEmoji, getEmotionLayer, reduceMotion } from './emotion_layer';

/** While more emoji than this are on the screen, no new ones start, for example during fast typing. */
const MAX_ELEMENTS = 40;
const MAX_COPIES = 6;
const STEPS = 12;
const DURATION_MS = 1250;
const DELAY_MS = 70;
const MAX_INSET = 70;

export function emitEmoji(emoji: string, x: number, y: number, count = 1): void {
  if (reduceMotion() || getEmotionLayer().childElementCount > MAX_ELEMENTS) return;
  const copies = Math.min(Math.max(count, 1), MAX_COPIES);
  for (let copy = 0; copy < copies; copy++) {
    flyEmoji(emoji, {
      x,
      y,
      fontSize: 22 + 10 * Math.random(),
      duration: DURATION_MS,
      delay: copy * DELAY_MS,
      keyframes: buildRise(),
    });
  }
}

/** Returns random keyframes, so that each copy moves differently. */
function buildRise(): Keyframe[] {
  const drift = Math.random() * 2 - 1;
  const rise = 150 * (0.8 + 0.5 * Math.random());
  return Array.from({ length: STEPS + 1 }, (_, step) => {
    const at = step / STEPS;
    const pop = Math.min(at / 0.15, 1);
    const dx = Math.sin(7 * at + 3 * drift) * 11 + 22 * drift * at;
    const scale = (0.4 + 0.8 * pop) * (1 - 0.25 * at);
    const turn = `rotate(${18 * drift * at}deg) scale(${scale})`;
    return {
      opacity: step === 0 ? 0 : 1 - Math.max((at - 0.6) / 0.4, 0),
      transform: `translate(-50%, -50%) translate(${dx}px, ${-at * rise}px) ${turn}`,
    };
  });
}

/** Lets a row of emoji rise from the upper edge of the element. */
export function emitFrom(
  element: Element | null | undefined,
  emojis: string[],
  side: 'start' | 'center' | 'end' = 'center',
): void {
  if (!element) return;
  const { left, right, top, width } = element.getBoundingClientRect();
  const inset = Math.min(MAX_INSET, width / 2);
  const anchor = { start: left + inset, center: left + width / 2, end: right - inset }[side];
  for (const [index, emoji] of emojis.entries()) {
    const x = anchor + (index - (emojis.length - 1) / 2) * inset * 0.5;
    emitEmoji(emoji, x, top, index === 0 ? 2 : 1);
  }
}
