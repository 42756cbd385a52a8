import { openExternal } from '../../../runtime';
import { log } from '../../util/logger';
import type { AppWindow } from '../runtime';

/** Pages never leave, and open no windows: a web address goes to the system browser instead. */
export function captureClicks(window: AppWindow): void {
  window.on('linkRefused', url => void openLink(url));
}

export async function openLink(url: string): Promise<void> {
  if (!(await openExternal(url))) log.warn('a link was not opened in the system browser');
}
