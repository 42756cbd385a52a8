import { type RefObject, useEffect, useState } from 'react';

const NEAR_PX = 500;

/** Returns true as soon as the element is close to the view. It stays true afterwards. */
export function useHasBeenNear(element: RefObject<Element | null>): boolean {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (isNear || !element.current) return;
    const observer = new IntersectionObserver(
      entries => entries.some(entry => entry.isIntersecting) && setIsNear(true),
      // The margin only works if `root` is the element that scrolls.
      { root: element.current.closest('.messages-container'), rootMargin: `${NEAR_PX}px 0px` },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, isNear]);
  return isNear;
}
