/** Measures how long the code between `perfStart` and `perfEnd` takes, if the process supports it. */
const timeline = (globalThis as { performance?: Performance }).performance;

export function perfStart(prefix: string): void {
  timeline?.mark(`${prefix}-start`);
}

/**
 * Records the time since `perfStart`. Keeps only the latest measure of each name, because the browser's
 * timeline never removes any.
 */
export function perfEnd(prefix: string, measureName: string): void {
  const [start, end] = [`${prefix}-start`, `${prefix}-end`];
  // If two runs with the same prefix overlap, the end of the first has already removed the start mark.
  if (!timeline?.getEntriesByName(start, 'mark').length) return;
  timeline.mark(end);
  timeline.clearMeasures(measureName);
  timeline.measure(measureName, start, end);
  timeline.clearMarks(start);
  timeline.clearMarks(end);
}
