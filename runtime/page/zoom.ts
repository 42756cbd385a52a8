/** Lets the page and the mouse wheel change the zoom of all windows. */
import { callRuntime } from './own_calls';

/**
 * Scrolling by this many pixels changes the zoom by one step. Touchpads send many small movements, which are
 * added up.
 */
const PIXELS_PER_STEP = 50;

let turned = 0;

// Prevents the browser's own zoom by mouse wheel, because our zoom would have no effect after it.
window.addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), {
  capture: true,
  passive: false,
});
// If the page uses the wheel itself, for example to zoom a picture, it calls `stopPropagation`, and this
// listener gets no event.
window.addEventListener('wheel', zoomByWheel, { passive: true });

/** Resolves when the zoom has changed. 1 is the natural size. */
export function setZoomFactor(factor: number): Promise<void> {
  return callRuntime('runtime:set-zoom', factor);
}

function zoomByWheel(event: WheelEvent): void {
  if (!event.ctrlKey) return;
  turned -= event.deltaY;
  if (Math.abs(turned) < PIXELS_PER_STEP) return;
  void callRuntime('runtime:step-zoom', Math.sign(turned));
  turned = 0;
}
