export { setBadgeCount } from './badge';
export { BrowserError, type BrowserErrorCode } from './browser_error';
export { writeClipboardText } from './clipboard';
export type { Answer, Arguments, Contract, Name } from './contract';
export type { MessageBox } from './dialog_look';
export { listSpellCheckerLanguages } from './dictionaries';
export type { Display } from './displays';
export { showErrorBox } from './error_box';
export { PageGoneError, registerErrors, UnknownChannelError } from './errors';
export { showOpenDialog, showSaveDialog } from './file_dialog';
export type { HttpClient, HttpResponse, TlsProfile } from './http';
export type { Menu, MenuItem, MenuRole } from './menu';
export { showMessageBox } from './message_box';
export { openExternal, openFolder } from './open_external';
export type { HttpRequest } from './own_contract';
export type { PermissionDecisions, PermissionName } from './permissions';
export { blockSuspension, onResume } from './power';
export { type Runtime, startRuntime } from './runtime';
export { claimSingleInstance, type SingleInstance } from './single_instance';
export { createTray, type Tray, type TrayOptions } from './tray';
export type {
  Bounds,
  BrowserFailure,
  PageAnswer,
  PageFailure,
  PageRequest,
  RuntimeOptions,
  TextContext,
  WindowOptions,
  WindowState,
} from './types';
export type { AppWindow } from './window';
