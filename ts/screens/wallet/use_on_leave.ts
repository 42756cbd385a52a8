import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { useIsMainInFront } from '../../store/section/selectors';
import { DURATION } from '../../util/constants';
import { sleepFor } from '../../util/promise';

/**
 * Calls `onLeave` when the user leaves a view of the wallet. Returns the ref for an element of the view: a
 * small window only hides the view when the user goes back to the pane.
 */
export function useOnLeave<View extends HTMLElement>(onLeave: () => void) {
  const view = useRef<View>(null);
  const isMainInFront = useIsMainInFront();
  const leave = useEffectEvent(onLeave);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the view may be hidden when this value changes
  useEffect(() => {
    return () => {
      if (!isOnScreen(view)) leave();
    };
  }, [isMainInFront]);
  return view;
}

/**
 * Call it when an error appears in the view. Resolves to false if the user has left, or leaves within a second:
 * people who are about to click somewhere else don't notice an error that appears then.
 */
export async function isNoticed(view: RefObject<Element | null>): Promise<boolean> {
  if (isOnScreen(view)) await sleepFor(DURATION.SECONDS);
  return isOnScreen(view);
}

const isOnScreen = ({ current }: RefObject<Element | null>) =>
  Boolean(current?.checkVisibility({ visibilityProperty: true }));
