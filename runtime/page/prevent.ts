/**
 * Prevents the browser's default action of an event, but hides this from the page: editors ignore events
 * whose `defaultPrevented` is true. Returns a function that tells whether the page itself has called
 * `preventDefault`.
 */
export function preventUnseen(event: Event): () => boolean {
  event.preventDefault();
  let isPreventedByPage = false;
  Object.defineProperties(event, {
    defaultPrevented: { get: () => isPreventedByPage },
    preventDefault: {
      value: () => {
        isPreventedByPage = true;
      },
    },
  });
  return () => isPreventedByPage;
}
