import type { RefObject } from 'react';

/** The position of the element that a popover belongs to, in window coordinates. */
export interface TriggerPosition {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Moves the popover's anchor horizontally. */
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

/** The same as `getTriggerPosition`, with the name of a hook for components that call it while rendering. */
export const useTriggerPosition = getTriggerPosition;
