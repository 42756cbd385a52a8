import { type RefObject, useEffect, useEffectEvent, useState } from 'react';

/** The user is choosing for this long after moving the pointer over an element, or pressing a key in it. */
const CHOOSING_MS = 2000;
/** What changes within this time after an action elsewhere, such as "Pin" in a menu, is its result. */
const RESULT_MS = 500;

/**
 * Returns the value, but keeps the old one while the user is choosing something in the element. So a list keeps
 * its order until then, and nobody presses the row that has just moved there.
 *
 * @param afterClickMs how long the value is kept after a click in the element, unless the pointer leaves it
 */
export function useStill<T>(
  value: T,
  element: RefObject<HTMLElement | null>,
  afterClickMs = CHOOSING_MS,
): T {
  const [held, setHeld] = useState<{ value: T }>();
  const keepValue = useEffectEvent(() => setHeld(held ?? { value }));
  useEffect(() => {
    const list = element.current;
    if (!list) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let endsAt = 0;
    let actedElsewhereAt = -Infinity;
    const release = () => {
      clearTimeout(timer);
      endsAt = 0;
      setHeld(undefined);
    };
    const hold = ({ type, timeStamp }: Event) => {
      if (timeStamp - actedElsewhereAt < RESULT_MS) return;
      clearTimeout(timer);
      endsAt = Math.max(endsAt, timeStamp + (type === 'click' ? afterClickMs : CHOOSING_MS));
      timer = setTimeout(release, endsAt - timeStamp);
      keepValue();
    };
    const noteAction = ({ target, type, timeStamp }: Event) => {
      if (list.contains(target as Node)) return;
      if (type !== 'pointermove') actedElsewhereAt = timeStamp;
      if (endsAt > 0) release();
    };
    const controller = new AbortController();
    const options = { capture: true, passive: true, signal: controller.signal };
    for (const type of ['pointermove', 'wheel', 'keydown', 'click']) {
      list.addEventListener(type, hold, options);
    }
    // `pointerleave` would also be sent if something covers the list for a moment, such as the end of a call.
    for (const type of ['pointermove', 'pointerdown', 'keydown']) {
      window.addEventListener(type, noteAction, options);
    }
    return () => {
      controller.abort();
      clearTimeout(timer);
    };
  }, [element, afterClickMs]);
  return held ? held.value : value;
}
