import { log } from '../../../util/logger';
import { copyBodyToClipboard } from '../messages';
import { registerUrlInteraction, URLInteraction } from './url_history';

/** In the browser, for whoever has seen the address or wants a page of ours. */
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
    log.warn('what was done with a link is not remembered', error),
  );
}
