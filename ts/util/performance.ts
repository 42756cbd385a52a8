/** Measures how long the code between `perfStart` and `perfEnd` takes, if the process supports it. */
const timeline = (globalThis as { performance?: Performance }).performance;

export function perfStart(prefix: string): void {
  timeline?.mark(`${prefix}-start`);
}

export function perfEnd(prefix: string, measureName: string): void {
  timeline?.mark(`${prefix}-end`);
  timeline?.measure(measureName, `${prefix}-start`, `${prefix}-end`);
}
