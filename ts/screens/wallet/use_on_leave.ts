import { useEffect, useEffectEvent, useRef } from 'react';
import { useIsMainInFront } from '../../store/section/selectors';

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
      if (!view.current?.checkVisibility({ visibilityProperty: true })) leave();
    };
  }, [isMainInFront]);
  return view;
}
