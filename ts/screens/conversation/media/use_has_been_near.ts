import { type RefObject, useEffect, useState } from 'react';

const NEAR_PX = 500;

/** Whether somebody may soon see the element. Once that was so, it stays so. */
export function useHasBeenNear(element: RefObject<Element | null>): boolean {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (isNear || !element.current) return;
    const observer = new IntersectionObserver(
      entries => entries.some(entry => entry.isIntersecting) && setIsNear(true),
      // measured from the window, the margin would end at the edges of the list
      { root: element.current.closest('.messages-container'), rootMargin: `${NEAR_PX}px 0px` },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, isNear]);
  return isNear;
}
