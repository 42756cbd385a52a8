export type BrowserErrorCode =
  'BROWSER_MISSING' | 'BROWSER_TOO_OLD' | 'BROWSER_FAILED' | 'NO_SCREEN' | 'PROFILE_IN_USE';

/** The reason why no window can be opened. The message can be shown to the user. */
export class BrowserError extends Error {
  override name = 'BrowserError';

  constructor(
    readonly code: BrowserErrorCode,
    message: string,
  ) {
    super(message);
  }
}
