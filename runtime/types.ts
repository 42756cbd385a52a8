import type { MayWait } from './channel/contract';
import type { TlsProfile } from './channel/http';
import type { PageTextContext } from './channel/own_contract';

export type RuntimeOptions = {
  /** The folder for the browser's temporary files. It may be deleted while the application isn't running. */
  profileFolder: string;
  /** The window class, by which desktops group the windows and find the application's icon. */
  appName: string;
  /** The URL of an image, which may be a "data:" URL. Windows show it until their page has set an icon. */
  icon?: string;
  /** The host name in the URLs of pages, such as "app.example". It does not have to exist. */
  host: string;
  /** Returns the file for a page's request, or undefined for "not found". */
  answerPage: (request: PageRequest) => MayWait<PageAnswer | undefined>;
  /**
   * The path of the browser's program. By default, the runtime uses `CHROMIUM_PATH` or searches `PATH` and
   * the usual folders.
   */
  browserPath?: string;
  /** Rules for checking a server's certificate, by name. HTTP requests select them with `tlsProfile`. */
  tlsProfiles?: Record<string, TlsProfile>;
  /**
   * Opens a local debugging port. Only for tests, since other programs could read the user's data with it.
   */
  hasDebuggingPort?: boolean;
  /** A page or browser that doesn't answer for this long is reported as hung. The default is 30 s. */
  hungAfterMs?: number;
};

export type PageRequest = {
  url: URL;
  method: string;
  /** The headers, with names in lower case. */
  headers: Record<string, string>;
};

/**
 * The response to a page's request: a file or bytes. Set the content type and content security policy in
 * `headers`. The runtime handles range requests.
 */
export type PageAnswer = {
  status?: number;
  headers: Record<string, string>;
} & ({ file: string } | { body: Uint8Array | string });

export type Bounds = { x: number; y: number; width: number; height: number };

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** Describes the text at a right click, for a context menu. */
export type TextContext = Omit<PageTextContext, 'word'> & {
  /** Empty if the word under the mouse is correct or was not checked. */
  misspelledWord: string;
  suggestions: string[];
};

/** Why a page stopped working. */
export type PageFailure = 'crashed' | 'hung';

/** Why the browser stopped working. */
export type BrowserFailure = 'ended' | 'hung';
