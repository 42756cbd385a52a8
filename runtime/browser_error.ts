export type BrowserErrorCode =
  'BROWSER_MISSING' | 'BROWSER_TOO_OLD' | 'BROWSER_FAILED' | 'NO_SCREEN' | 'PROFILE_IN_USE';

/** Why there is no window to show; the message is fit for the person at the machine. */
export class BrowserError extends Error {
  override name = 'BrowserError';

  constructor(
    readonly code: BrowserErrorCode,
    message: string,
  ) {
    super(message);
  }
}
