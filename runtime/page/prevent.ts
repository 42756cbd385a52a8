/**
 * Keeps the browser from acting on an event without the page noticing: editors, for one, leave
 * alone what somebody else has prevented. Returns whether the page has prevented it itself.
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
