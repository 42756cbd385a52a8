const DURATION_MS = 200;

/**
 * Scrolls in small steps. The browser's own smooth scrolling aims at a fixed position in the list, which is
 * wrong if messages are added or removed above in the meantime.
 */
export function scrollSmoothly(view: HTMLElement, distance: number): void {
  const start = performance.now();
  let done = 0;
  const step = () => {
    const part = Math.min((performance.now() - start) / DURATION_MS, 1);
    const soFar = Math.round(distance * (1 - (1 - part) ** 3));
    view.scrollTop += soFar - done;
    done = soFar;
    if (part < 1) requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
}
