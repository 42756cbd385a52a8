/**
 * Prevents the browser's default action of an event without setting `defaultPrevented`, since editors ignore
 * events that others have prevented. Returns whether the page has prevented it.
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
