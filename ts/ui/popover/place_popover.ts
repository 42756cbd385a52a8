/** Computes the position of a floating box beside its trigger, inside the window. */
import type { TriggerPosition } from './trigger_position';

/** The side length of the rotated square that forms a tooltip's tail. */
export const TIP_LENGTH = 18;
export const VIEWPORT_MARGIN = 4;
/** The distance between a tooltip and its trigger. */
const TIP_MARGIN = 12;
const CONTENT_BORDER_RADIUS = 16;

export interface Placing {
  isTooltip?: boolean;
  horizontalPosition?: 'left' | 'center' | 'right';
  verticalPosition?: 'top' | 'bottom';
  /** The distance between the popover and its trigger. Tooltips have a fixed distance instead. */
  contentMargin?: number;
  containerMarginTop?: number;
  containerMarginBottom?: number;
  containerMarginLeft?: number;
  containerMarginRight?: number;
}

export interface Size {
  width: number;
  height: number;
}

export function placePopover(
  trigger: TriggerPosition,
  content: Size,
  window: Size,
  {
    isTooltip = false,
    horizontalPosition = 'center',
    verticalPosition = 'top',
    contentMargin = 0,
    containerMarginTop = VIEWPORT_MARGIN,
    containerMarginBottom = VIEWPORT_MARGIN,
    containerMarginLeft = VIEWPORT_MARGIN,
    containerMarginRight = VIEWPORT_MARGIN,
  }: Placing,
) {
  const minX = containerMarginLeft;
  const maxX = window.width - containerMarginRight;
  const minY = containerMarginTop;
  const maxY = window.height - containerMarginBottom;
  const gap = isTooltip ? TIP_MARGIN : contentMargin;
  const anchorX = trigger.x + trigger.width / 2 + (trigger.offsetX ?? 0);

  const starts = {
    left: anchorX - content.width + (isTooltip ? CONTENT_BORDER_RADIUS : 0),
    center: anchorX - Math.floor(content.width / 2),
    right: anchorX - (isTooltip ? TIP_LENGTH : 0),
  };
  const above = trigger.y - content.height - gap;
  const below = trigger.y + trigger.height + gap;
  const endsBelow = below + content.height;
  // Place the box below if it fits there. But if the top is preferred, do so only if it doesn't fit above.
  const isBelow = verticalPosition === 'top' ? above < minY && endsBelow < maxY : endsBelow <= maxY;

  const x = keepInside(starts[horizontalPosition], minX, maxX - content.width);
  const y = keepInside(isBelow ? below : above, minY, maxY - content.height);
  const tailOffset = anchorX - x - (isTooltip ? TIP_LENGTH / 2 : 0);
  return { x, y, isBelow, tailOffset, anchorX, allowedArea: { minX, maxX, minY, maxY } };
}

/**
 * Returns the nearest value between `min` and `max`. Returns `min` if `max` is less than that, because the
 * box is too large.
 */
function keepInside(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(value, max));
}
