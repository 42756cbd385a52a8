import { openExternal, showMessageBox } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import { log } from '../../util/logger';
import type { AppWindow } from '../runtime';

const COPY = 0;

/** Opens links to web pages in the system's browser, since our pages cannot navigate or open windows. */
export function captureClicks(window: AppWindow): void {
  window.on('linkRefused', url => void openLink(url, window));
}

/** Opens a web page. If that fails, tells the user in `window`, and offers to copy the address. */
export async function openLink(url: string, window: AppWindow | undefined): Promise<void> {
  if (await openExternal(url)) return;
  log.warn('a link was not opened in the system browser');
  if (!window) return;
  const buttons = [tr('urlCopy'), tr('okay')];
  const box = { message: tr('browserNotFound'), detail: url, buttons, cancelId: 1 };
  const answer = await showMessageBox({ kind: 'error', ...box }, window);
  if (answer === COPY) await window.copyText(url);
}
