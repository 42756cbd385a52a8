const DAMPING = 0.62;
const FREQUENCY = 13;
const DURATION_MS = 550;
const STEPS = 16;

/** Moves a new bubble into its place, from below and from its side of the list. */
export function springIn(bubble: Element, mine: boolean): void {
  const keyframes = Array.from({ length: STEPS + 1 }, (_, step) => {
    const progress = followSpring(((step / STEPS) * DURATION_MS) / 1000);
    const [dx, dy] = [(1 - progress) * (mine ? 14 : -14), (1 - progress) * 28];
    return {
      opacity: Math.min(Math.max(progress, 0), 1),
      transform: `translate(${dx}px, ${dy}px) scale(${0.72 + 0.28 * progress})`,
      transformOrigin: mine ? 'bottom right' : 'bottom left',
    };
  });
  bubble.animate(keyframes, DURATION_MS);
}

/** Returns the progress of a spring: from 0 to 1, with a small overshoot. */
function followSpring(seconds: number): number {
  const decay = DAMPING * FREQUENCY;
  const swing = FREQUENCY * Math.sqrt(1 - DAMPING ** 2);
  const angle = swing * seconds;
  const wave = Math.cos(angle) + (decay / swing) * Math.sin(angle);
  return 1 - Math.exp(-decay * seconds) * wave;
}
