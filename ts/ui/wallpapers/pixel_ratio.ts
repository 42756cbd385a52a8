/**
 * Calls `listener` when the pixel ratio changes, because the window was zoomed or moved to another screen.
 * Returns a function that stops this.
 */
export function listenToPixelRatio(listener: () => void): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  const listen = () => {
    // This query only reports the first change, so `hear` starts a new one.
    const present = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    const hear = () => {
      listen();
      listener();
    };
    present.addEventListener('change', hear, { once: true, signal });
  };
  listen();
  return () => stopping.abort();
}
