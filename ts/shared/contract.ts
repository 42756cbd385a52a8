/**
 * The contract between the main process and the pages: all messages between them, with their types. Names
 * that are not listed here are refused before any handler runs.
 */

import type { CrowdinLocale } from '../localization/constants';
import type { LogLine } from '../util/log_entry';
import type { Deployment } from './deployment';
import type { SqlOperationName } from './sql_operations';

export type AppContract = {
  pageCalls: PageCalls;
  pageNotices: PageNotices;
  mainCalls: MainCalls;
  mainNotices: MainNotices;
  startRecord: StartRecord;
};

/** Values that a page can read at once, without asking the main process. */
export interface StartRecord {
  /** The application's name. The next fields describe its build. */
  name: string;
  version: string;
  commitHash: string;
  giphyApiKey: string;
  environment: string;
  appInstance: string;
  nodeVersion: string;
  isPackaged: boolean;
  /** "linux", "darwin" or "win32" */
  platform: string;
  osType: string;
  osRelease: string;
  architecture: string;
  /** The language of the texts. `systemLocale` is the user's own language, such as "en-NG". */
  crowdinLocale: CrowdinLocale;
  systemLocale: string;
  userDataPath: string;
  rootPath: string;
  /** the environment variables that pages can read, such as feature flags */
  env: Record<string, string>;
  hasProxy: boolean;
  /** the theme stored in the database, for the windows that cannot read it themselves */
  theme: string;
  /**
   * The main process stores the next three settings. When a page changes one, it also updates this record.
   */
  mediaPermissions: boolean;
  callMediaPermissions: boolean;
  autoUpdate: boolean;
  /**
   * True if the file with the database's key was lost. Then the database can only be opened with the user's
   * password.
   */
  isKeyLost: boolean;
  deployment: Deployment;
}

/** Calls from a page to the main process. */
interface PageCalls {
  'sql-channel': (callId: number, operation: SqlOperationName, args: unknown[]) => unknown;
  /**
   * Notes that the account is being deleted. If the application ends before 'erase-user-data' has finished,
   * the next start deletes the rest.
   */
  'begin-erasure': () => void;
  /** Deletes all data of the account on this computer. */
  'erase-user-data': () => void;
  'cleanup-orphaned-attachments': () => void;

  'password-window-login': (passPhrase: string) => string | null;
  'password-recovery-phrase': (passPhrase: string) => string | null;
  'set-password': (passPhrase: string | null, oldPhrase: string | null) => PasswordAnswer;

  'get-start-in-tray': () => boolean | undefined;
  'start-in-tray-on-start': (value: boolean) => void;
  'get-opengroup-pruning': () => boolean | undefined;
  'set-opengroup-pruning': (value: boolean) => void;
  'set-media-permissions': (value: boolean) => void;
  'set-call-media-permissions': (value: boolean) => void;
  'set-auto-update-setting': (value: boolean) => void;

  'force-update-check': () => boolean;
  'trigger-update-check': () => boolean;
  'load-maxmind-data': () => Uint8Array | null;
  'load-service-nodes-cache': () => { text: string; modifiedAtMs: number } | null;
  'get-storage-profile': () => string;
  /** Returns whether the desktop uses dark colours. */
  'get-native-theme': () => boolean;
  'is-packaged': () => boolean;

  'export-logs': () => void;
  /** Returns the size of the remaining log files in bytes. */
  'delete-all-logs': (keepCurrent: boolean) => number;
  'get-logs-folder-size': () => number;

  /** Asks the user for a place and saves the file there. Returns false if the user cancels. */
  'save-file': (suggestedName: string, bytes: Uint8Array) => boolean;

  /** Stores the photo of a status, identified by its author and its time in ms. Returns the file's path. */
  'write-status-file': (author: string, ts: number, bytes: Uint8Array) => string;
  'delete-status-file': (author: string, ts: number) => void;

  /** Runs a job of the image worker. */
  'image-job': (name: string, ...args: unknown[]) => unknown;

  /** Reads an encrypted attachment file. `relativePath` is its path below the attachments folder. */
  'read-attachment': (relativePath: string) => Uint8Array;
  'write-attachment': (relativePath: string, bytes: Uint8Array) => void;
  'delete-attachment': (relativePath: string) => void;
  'attachment-exists': (relativePath: string) => boolean;
}

/** Messages from a page to the main process, without an answer. */
interface PageNotices {
  /** lines of the page's log, already cleaned of secrets */
  'log-lines': (lines: LogLine[]) => void;
  'reset-database': () => void;
  'ready-for-updates': () => void;
  'set-release-from-file-server': (version: string, releaseChannel: string) => void;
  'show-window': () => void;
  'set-auto-hide-menu-bar': (value: boolean) => void;
  'close-about': () => void;
  'open-external': (url: string) => void;
  'open-storage-profile': () => void;
  restart: () => void;
  'force-exit': () => void;
  'update-badge-count': (count: number) => void;
  __qa_action: () => void;
}

/** Calls from the main process to a page. */
interface MainCalls {
  /** finishes or stops the page's work before the application ends, and waits until everything is stored */
  'get-ready-for-shutdown': () => void;
  /** returns lines about the page for an exported log */
  'additional-log-data-request': () => LogLine[];
}

/** Messages from the main process to a page, without an answer. */
interface MainNotices {
  'set-window-focus': (isFocused: boolean) => void;
  /** The user has hidden the window in the tray. */
  'window-hidden': () => void;
  /** The user has started the application again while it is closing, and waits for the new window. */
  'started-again': () => void;
  'native-theme-update': (prefersDark: boolean) => void;
  /** The user has changed the zoom with the mouse wheel or the menu. 1 is the natural size. */
  'zoom-chosen': (factor: number) => void;
  /**
   * Sends the deployment (the hosts and keys of the network), if it was found only after the page had
   * started.
   */
  'deployment-found': (deployment: Deployment) => void;
}

/** `error` is a text for the user. It is null or empty if the password was changed. */
export interface PasswordAnswer {
  hash: string | null;
  error: string | null;
}
