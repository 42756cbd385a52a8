/** A layer over the whole window for short animations. It ignores the mouse. */
const LAYER_CLASS = 'zl-emotion-layer';
const EASING = 'cubic-bezier(0.4, 0, 0.2, 1)';
/** The browser may not report the end of an animation. Then its emoji is removed this long after the end. */
const PATIENCE_MS = 250;

let layer: HTMLElement | undefined;

export const reduceMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

export function getEmotionLayer(): HTMLElement {
  if (layer?.isConnected) return layer;
  layer = document.createElement('div');
  layer.className = LAYER_CLASS;
  layer.ariaHidden = 'true';
  layer.style.cssText = 'position:fixed;inset:0;z-index:200;overflow:hidden;pointer-events:none';
  document.body.append(layer);
  return layer;
}

interface Flight {
  x: number;
  y: number;
  fontSize: number;
  keyframes: Keyframe[];
  duration: number;
  delay?: number;
}

/**
 * Animates an emoji over the window, and removes it afterwards. The keyframes have to centre it on `x` and
 * `y`.
 */
export function flyEmoji(
  emoji: string,
  { x, y, fontSize, keyframes, duration, delay = 0 }: Flight,
): void {
  const copy = document.createElement('span');
  copy.textContent = emoji;
  copy.style.cssText = `position:absolute;left:${x}px;top:${y}px;font-size:${fontSize}px;line-height:1;will-change:transform,opacity`;
  getEmotionLayer().append(copy);
  const animation = copy.animate(keyframes, { duration, delay, easing: EASING, fill: 'both' });
  const timer = setTimeout(() => copy.remove(), duration + delay + PATIENCE_MS);
  animation.onfinish = () => {
    clearTimeout(timer);
    copy.remove();
  };
}
