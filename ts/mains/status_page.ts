/** What the main window shows until the messenger has a start page: how things stand. */

import { Registration } from '../account/registration';
import { Data } from '../data/data';
import { Storage } from '../data/storage';
import { isDeploymentConfigured } from '../shared/deployment';
import { textsAreReady } from './common_start';
import { listen, startRecord } from './connect';
import { startLook } from './main_look';

window.Events = { shutdown: Data.shutdown };
document.title = window.getTitle();
listen('deployment-found', showStatus);
await Promise.all([textsAreReady, Storage.fetch()]);
await startLook();
showStatus();

function showStatus(): void {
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
  document.querySelector('.app-loading-screen dl')?.remove();
  document.querySelector('.app-loading-screen')?.append(list);
}

function makeElement(tag: string, text: string): HTMLElement {
  const element = document.createElement(tag);
  element.textContent = text;
  return element;
}
