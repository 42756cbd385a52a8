/**
 * Calls `listener` when the pixel ratio changes, because the window was zoomed or moved to another screen.
 * Returns a function that stops this.
 */
export function listenToPixelRatio(listener: () => void): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  const listen = () => {
    // The query only matches the current ratio, so each change needs a new one.
    const present = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    const handleChange = () => {
      listen();
      listener();
    };
    present.addEventListener('change', handleChange, { once: true, signal });
  };
  listen();
  return () => stopping.abort();
}
