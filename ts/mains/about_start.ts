/** Tells what is running, until the real screen for it exists. */
import './connect';
import { tr } from '../localization/locale_tools';
import { aboutBridge } from './about_bridge';
import { textsAreReady } from './common_start';

const { getVersion, getOSRelease, getCommitHash, getEnvironment, getAppInstance } = aboutBridge;

await textsAreReady;
document.title = tr('about');
const environment = getEnvironment();
const profile = [environment === 'production' ? '' : environment, getAppInstance()];
const lines = [
  tr('updateVersion', { version: getVersion() }),
  tr('systemInformationDesktop', { information: getOSRelease() }),
  tr('commitHashDesktop', { hash: getCommitHash() || tr('unknown') }),
  profile.filter(Boolean).join(' - '),
];
for (const line of lines.filter(Boolean)) {
  const paragraph = document.createElement('p');
  paragraph.textContent = line;
  document.querySelector('.app-loading-screen')?.append(paragraph);
}
