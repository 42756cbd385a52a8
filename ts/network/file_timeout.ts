/** The slowest upload that we allow for, in bytes per millisecond. */
const SLOWEST_UPLOAD = 50;

/**
 * Starts a time-out for a request that may send or receive a large file over a slow connection. It includes
 * extra time for the upload. Call `restart` after each part of the answer.
 */
export function startFileTimeout(timeoutMs: number, uploadedBytes: number) {
  const controller = new AbortController();
  const fail = () => {
    const error = new Error('The request took too long');
    controller.abort(Object.assign(error, { code: 'ETIMEDOUT' }));
  };
  let timer = setTimeout(fail, timeoutMs + uploadedBytes / SLOWEST_UPLOAD);
  return {
    signal: controller.signal,
    restart(): void {
      clearTimeout(timer);
      timer = setTimeout(fail, timeoutMs);
    },
    stop: () => clearTimeout(timer),
  };
}
