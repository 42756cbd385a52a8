/** Tells what is running, until the real screen for it exists. */
import './connect';
import { tr } from '../localization/localeTools';
import { getOSRelease } from '../util/application_info';
import { textsAreReady } from './common_start';
import { startRecord } from './connect';

const { version, commitHash, environment, appInstance } = startRecord;

await textsAreReady;
document.title = tr('about');
const profile = [environment === 'production' ? '' : environment, appInstance].filter(Boolean);
const lines = [
  tr('updateVersion', { version }),
  tr('systemInformationDesktop', { information: getOSRelease(startRecord) }),
  tr('commitHashDesktop', { hash: commitHash || tr('unknown') }),
  profile.join(' - '),
];
for (const line of lines.filter(Boolean)) {
  const paragraph = document.createElement('p');
  paragraph.textContent = line;
  document.querySelector('.app-loading-screen')?.append(paragraph);
}
