import { countLateAnswer, getAnswerPatience } from './connection_speed';

/**
 * Starts a time-out that counts from the last progress, because an answer that is still arriving is not late.
 * Call `restart` after each part of the answer. Before the first part, there is extra time for the upload.
 */
export function startProgressTimeout(timeoutMs: number, uploadedBytes: number) {
  const controller = new AbortController();
  const fail = () => {
    const error = new Error('The request took too long');
    controller.abort(Object.assign(error, { name: 'TimeoutError', code: 'ETIMEDOUT' }));
  };
  const failAfterUpload = () => {
    countLateAnswer(uploadedBytes);
    fail();
  };
  let timer = setTimeout(failAfterUpload, getAnswerPatience(timeoutMs, uploadedBytes));
  return {
    signal: controller.signal,
    restart(): void {
      clearTimeout(timer);
      timer = setTimeout(fail, timeoutMs);
    },
    stop: () => clearTimeout(timer),
  };
}
