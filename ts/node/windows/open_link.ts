import { openExternal } from '../../../runtime';
import { log } from '../../util/logger';
import type { AppWindow } from '../runtime';

/** Opens links to web pages in the system's browser, since our pages cannot navigate or open windows. */
export function captureClicks(window: AppWindow): void {
  window.on('linkRefused', url => void openLink(url));
}

export async function openLink(url: string): Promise<void> {
  if (!(await openExternal(url))) log.warn('a link was not opened in the system browser');
}
