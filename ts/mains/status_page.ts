/** What the main window shows as long as there is no account: how things stand. */

import { Registration } from '../account/registration';
import { isDeploymentConfigured } from '../shared/deployment';
import { startRecord } from './connect';

export function showStatus(): void {
  // The order of these keys is the order on the screen, because Object.entries keeps it.
  const rows = {
    Version: startRecord.version,
    Account: Registration.isDone() ? 'ready' : 'none yet',
    Database: 'open',
    Network: isDeploymentConfigured(startRecord.deployment) ? 'configured' : 'not configured',
  };
  const list = document.createElement('dl');
  for (const [label, value] of Object.entries(rows)) {
    list.append(makeElement('dt', label), makeElement('dd', value));
  }
  // Takes away the list of an earlier call, so that calling again refreshes the rows instead of
  // adding a second list. Without a loading screen, nothing is shown.
  document.querySelector('.app-loading-screen dl')?.remove();
  document.querySelector('.app-loading-screen')?.append(list);
}

function makeElement(tag: string, text: string): HTMLElement {
  const element = document.createElement(tag);
  // Sets plain text, so characters such as < in a value are not read as HTML.
  element.textContent = text;
  return element;
}
