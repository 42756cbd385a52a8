/**
 * Calls `change` at the start of a frame. Resolves to the time until the result is painted, in milliseconds.
 */
export function untilPainted(change: () => void): Promise<number> {
  return new Promise(resolve => {
    requestAnimationFrame(() => {
      const start = performance.now();
      change();
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now() - start);
      port2.postMessage(undefined);
    });
  });
}
