import type { RefObject } from 'react';

/** Where the element is that a popover belongs to, in window coordinates. */
export interface TriggerPosition {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Moves the anchor to the side. */
  offsetX?: number;
}

export const defaultTriggerPos: TriggerPosition = { x: 0, y: 0, width: 0, height: 0 };

export function getTriggerPositionFromBoundingClientRect(rectangle: DOMRect): TriggerPosition {
  const { left, top, width, height } = rectangle;
  return { x: left, y: top, width, height };
}

export function getTriggerPosition(element: RefObject<Element | null>): TriggerPosition | null {
  const { current } = element;
  return current && getTriggerPositionFromBoundingClientRect(current.getBoundingClientRect());
}

/** For use while rendering. */
export const useTriggerPosition = getTriggerPosition;
