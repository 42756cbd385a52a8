/**
 * The messages that the runtime itself sends between the main process and a page. Their names begin with
 * "runtime:".
 */

import type { DialogAnswer } from '../dialogs/dialog_look';
import type { PageMenuBar, PageMenuItem } from '../window/menu';
import type { Contract } from './contract';

export const OWN_PREFIX = 'runtime:';

export type HttpRequest = {
  url: string;
  method: string;
  headers: [name: string, value: string][];
  body?: Uint8Array;
  /** The name of the TLS profile that checks the server's certificate. */
  tlsProfile?: string;
  /** The time-out for the whole request including the body. */
  timeoutMs?: number;
  redirect: 'follow' | 'manual';
};

export type HttpResponseHead = {
  url: string;
  status: number;
  statusText: string;
  /** Repeated headers are listed separately. */
  headers: [name: string, value: string][];
};

/** The settings of the runtime that a page has before its first script runs. */
export type PageSetup = {
  asksBeforeClosing: boolean;
  isOnline?: boolean;
  menuBar: PageMenuBar;
  isSpellChecked: boolean;
};

export type PageNotification = {
  title: string;
  body: string;
  /** `pixels` contains four bytes for each pixel: red, green, blue and opacity. */
  image?: { width: number; height: number; pixels: Uint8Array };
};

/** Describes the target of a right click. */
export type PageTextContext = {
  x: number;
  y: number;
  selectionText: string;
  isEditable: boolean;
  /** The word under the mouse. Empty outside text fields and in password fields. */
  word: string;
  canUndo: boolean;
  canRedo: boolean;
  canCut: boolean;
  canCopy: boolean;
  canPaste: boolean;
  canSelectAll: boolean;
};

/** A relay for calls that is reached over TCP or TLS. */
export type RelayAddress = {
  host: string;
  port: number;
  isSecure: boolean;
  /** The relay's name in its certificate, if `host` is an IP address. */
  name?: string;
};

export type OwnContract = {
  pageCalls: {
    'runtime:http-start': (id: number, request: HttpRequest) => HttpResponseHead;
    /** Returns the next part of the body, or undefined at the end. */
    'runtime:http-read': (id: number) => Uint8Array | undefined;
    /** Returns the misspelled words. */
    'runtime:find-misspellings': (words: string[]) => string[];
    'runtime:resolve-host': (name: string) => string[];
    /** Returns a local UDP port, through which pages reach a call relay that accepts only TCP or TLS. */
    'runtime:bridge-relay': (relay: RelayAddress) => number;
    'runtime:set-zoom': (factor: number) => void;
    'runtime:step-zoom': (steps: number) => void;
  };
  pageNotices: {
    'runtime:http-cancel': (id: number) => void;
    'runtime:focused': (isFocused: boolean) => void;
    'runtime:resized': () => void;
    'runtime:notify': (id: number, notification: PageNotification) => void;
    'runtime:close-notification': (id: number) => void;
    'runtime:menu-command': (command: number) => void;
    'runtime:context-menu': (context: PageTextContext) => void;
  };
  mainCalls: {
    /** Returns the chosen command, or undefined. */
    'runtime:pop-up-menu': (
      items: PageMenuItem[],
      at: { x: number; y: number },
    ) => number | undefined;
    'runtime:show-dialog': (html: string) => DialogAnswer;
    'runtime:copy-text': (text: string) => void;
  };
  mainNotices: {
    'runtime:online': (isOnline: boolean) => void;
    'runtime:notification-clicked': (id: number) => void;
    'runtime:notification-closed': (id: number) => void;
    'runtime:menu-bar': (bar: PageMenuBar) => void;
    'runtime:spell-check': (isOn: boolean) => void;
    'runtime:replace-word': (word: string) => void;
  };
  startRecord: PageSetup;
} & Contract;
