/** Lets the page and the mouse wheel change the zoom of all windows. */
import { callRuntime } from './own_calls';

/** A wheel turns by more at a time, and a touchpad by single pixels. */
const PIXELS_PER_STEP = 50;

let turned = 0;

// Otherwise the browser zooms by itself, and ours has no effect any more. Scrolling waits for this
// only where it begins.
window.addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), {
  capture: true,
  passive: false,
});
// what the page zooms itself does not come this far
window.addEventListener('wheel', zoomByWheel, { passive: true });

/** 1 is the natural size. Resolves when the page has it. */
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
