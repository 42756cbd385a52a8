/** The animation for a chosen emoji: small copies fly apart. */
import { flyEmoji, reduceMotion } from './emotion_layer';

const COPIES = 7;
const REACH = 38;
/** How far the whole burst rises, in pixels. */
const LIFT = REACH * 0.35;
const JITTER = 12;

function emojiBurst(emoji: string, x: number, y: number): void {
  if (reduceMotion()) return;
  for (let index = 0; index < COPIES; index++) {
    const degrees = (index * 360) / COPIES + (Math.random() * 2 - 1) * JITTER;
    const angle = (degrees * Math.PI) / 180;
    const reach = REACH * (0.75 + 0.5 * Math.random());
    const [dx, dy] = [Math.cos(angle) * reach, Math.sin(angle) * reach - LIFT];
    flyEmoji(emoji, {
      x,
      y,
      fontSize: 15,
      duration: 720,
      keyframes: [
        { transform: 'translate(-50%, -50%) scale(1.1)', opacity: 1 },
        {
          transform: `translate(-50%, -50%) translate(${dx}px, ${dy}px) scale(0.6)`,
          opacity: 0,
        },
      ],
    });
  }
}

/** Starts the burst at the centre of the element. */
export function burstFrom(element: Element | null | undefined, emoji: string): void {
  if (!element) return;
  const { left, top, width, height } = element.getBoundingClientRect();
  emojiBurst(emoji, left + width / 2, top + height / 2);
}
