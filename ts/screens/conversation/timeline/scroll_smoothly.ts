const DURATION_MS = 200;

/**
 * Step by step, since the browser's own way heads for a fixed place in the list, and ends at other
 * messages when some have joined or left above meanwhile.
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
