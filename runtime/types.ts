import type { MayWait } from './channel/contract';
import type { TlsProfile } from './channel/http';
import type { PageTextContext } from './channel/own_contract';

export type RuntimeOptions = {
  /** The browser's own folder. Nothing in it lasts; it may be deleted between runs. */
  profileFolder: string;
  /** The window class: how desktops group the application's windows and find its launcher. */
  appName: string;
  /** The address of an image, such as a "data:" address: windows show it until their page has an icon. */
  icon?: string;
  /** The private host name of the pages, such as "app.example": they live at https://HOST/. */
  host: string;
  /** Answers every request of a page. Nothing means "not found". */
  answerPage: (request: PageRequest) => MayWait<PageAnswer | undefined>;
  /** The browser's program; without it CHROMIUM_PATH, the PATH and the usual places are tried. */
  browserPath?: string;
  /** How HTTP requests that name a profile check the server's certificate. */
  tlsProfiles?: Record<string, TlsProfile>;
  /** Opens a debugging port on loopback, for browser tests alone: it gives away the user's files. */
  hasDebuggingPort?: boolean;
  /** After how long without an answer a page or the browser counts as hung: 30 s if not given. */
  hungAfterMs?: number;
};

export type PageRequest = {
  url: URL;
  method: string;
  /** Names in lower case. */
  headers: Record<string, string>;
};

/**
 * A file or bytes. Content type and content security policy are the application's to give, as
 * headers. The runtime cuts out the part that a range request asks for.
 */
export type PageAnswer = {
  status?: number;
  headers: Record<string, string>;
} & ({ file: string } | { body: Uint8Array | string });

export type Bounds = { x: number; y: number; width: number; height: number };

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** What somebody wants a context menu for. */
export type TextContext = Omit<PageTextContext, 'word'> & {
  /** Empty when the word under the mouse is right, or not checked. */
  misspelledWord: string;
  suggestions: string[];
};

/** Why a page stopped working: the application decides whether to load it again. */
export type PageFailure = 'crashed' | 'hung';

/** Why the browser ended without being asked to. */
export type BrowserFailure = 'ended' | 'hung';
