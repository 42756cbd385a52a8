/** How many bytes per millisecond we upload at least. A file may take as long as at this speed. */
const SLOWEST_UPLOAD = 50;

/**
 * Starts a time-out for a request whose body or answer may be a large file. It allows for the upload, and
 * starts again with each part of the answer. Otherwise, large files could never be sent or received over a
 * slow connection.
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
