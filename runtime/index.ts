export { BrowserError, type BrowserErrorCode } from './browser/browser_error';
export type { PermissionDecisions, PermissionName } from './browser/permissions';
export type { Answer, Arguments, Contract, Name } from './channel/contract';
export { PageGoneError, registerErrors, UnknownChannelError } from './channel/errors';
export type { HttpClient, HttpResponse, TlsProfile } from './channel/http';
export type { HttpRequest } from './channel/own_contract';
export { setBadgeCount } from './desktop/badge';
export { writeClipboardText } from './desktop/clipboard';
export { openExternal, openFolder } from './desktop/open_external';
export { blockSuspension, onResume } from './desktop/power';
export { claimSingleInstance, type SingleInstance } from './desktop/single_instance';
export { createTray, type Tray, type TrayOptions } from './desktop/tray';
export type { MessageBox } from './dialogs/dialog_look';
export { showErrorBox } from './dialogs/error_box';
export { showSaveDialog } from './dialogs/file_dialog';
export { showMessageBox } from './dialogs/message_box';
export { type Runtime, startRuntime } from './runtime';
export type {
  Bounds,
  BrowserFailure,
  PageAnswer,
  PageFailure,
  PageRequest,
  RuntimeOptions,
  TextContext,
  WindowState,
} from './types';
export { listSpellCheckerLanguages } from './window/dictionaries';
export { type Display, getRoom, type Size, TITLE_BAR_HEIGHT } from './window/displays';
export type { Menu, MenuItem, MenuRole } from './window/menu';
export type { AppWindow, WindowOptions } from './window/window';
