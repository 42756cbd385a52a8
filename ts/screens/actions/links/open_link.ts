import { log } from '../../../util/logger';
import { copyBodyToClipboard } from '../messages';
import { registerUrlInteraction, URLInteraction } from './url_history';

/**
 * Opens an address in the system's browser without asking. Use it only for our own pages, or after the user
 * has seen and confirmed the address.
 */
export function openUrlNoDialog(url: string): void {
  window.openExternal(url);
  remember(url, URLInteraction.OPEN);
}

export function copyUrl(url: string): void {
  copyBodyToClipboard(url);
  remember(url, URLInteraction.COPY);
}

function remember(url: string, interaction: URLInteraction): void {
  registerUrlInteraction(url, interaction).catch(error =>
    log.warn('could not store that a link was opened or copied', error),
  );
}
