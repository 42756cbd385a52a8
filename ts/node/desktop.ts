/** Stands in for parts of the runtime that are being built. */
import type { MenuItem } from '../../runtime/menu';

export type MessageBox = {
  kind?: 'info' | 'warning' | 'error';
  title?: string;
  message: string;
  detail?: string;
  buttons: string[];
  defaultId?: number;
  cancelId?: number;
};
export type Tray = { setItems(items: MenuItem[]): void; destroy(): void };
/**
 * Prints the text instead of showing a box and answers at once with a button's index. `cancelId`
 * wins over `defaultId`, even if it is 0: with `cancelId` 0 and `defaultId` 1 the answer is 0.
 */
export async function showMessageBox(box: MessageBox, _parent?: unknown): Promise<number> {
  console.error(`${box.message}\n${box.detail ?? ''}`);
  return box.cancelId ?? box.defaultId ?? 0;
}
export async function showErrorBox(title: string, content: string): Promise<void> {
  process.stderr.write(`${title}\n${content}\n`);
}
export async function showSaveDialog(
  options: { title: string; defaultPath: string },
  _parent?: unknown,
): Promise<string | null> {
  // Accepts the suggested path without asking, so a caller goes on to write there. Null is never
  // returned here.
  return options.defaultPath;
}
export async function createTray(_options: {
  id: string;
  title: string;
  icon: string;
  items: MenuItem[];
  onClick: () => void;
}): Promise<Tray | null> {
  // Callers must cope with null, which means that there is no tray; `onClick` is then never
  // called.
  return null;
}
export async function writeClipboardText(_text: string): Promise<void> {}
export async function blockSuspension(_options: {
  appName: string;
  reason: string;
}): Promise<{ release(): void } | null> {
  return null;
}
/**
 * The listener is dropped and never called. The returned function can still be called to
 * unsubscribe, but does nothing.
 */
export function onResume(_listener: () => void): () => void {
  return () => {};
}
export function setBadgeCount(_count: number): void {}
export async function listSpellCheckerLanguages(): Promise<string[]> {
  return [];
}
