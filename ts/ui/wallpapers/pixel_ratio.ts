/** Hears when the window is zoomed, or moved to a finer screen. Gives the way to stop. */
export function listenToPixelRatio(listener: () => void): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  const listen = () => {
    // it tells only of leaving the present one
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
