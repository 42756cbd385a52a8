/** Shows the messenger to whoever has an account, and how things stand to everybody else. */
import { createRoot, type Root } from 'react-dom/client';
import './answers';
import './registration_layers';
import { Registration } from '../../account/registration';
import { Data } from '../../data/data';
import { isSignInByLinking, Storage } from '../../data/storage';
import { rtlLocales } from '../../localization/constants';
import { getCrowdinLocale } from '../../localization/shared';
import { saveChangedDumps } from '../../messaging/config_sync/save_dumps';
import { initExpiringMessageListener } from '../../messaging/disappearing/expiry_timer';
import { failBrokenOffMessages } from '../../messaging/sending/broken_off';
import { readPendingIds } from '../../messaging/sending/queue/pending_message_cache';
import { listen as listenToNews } from '../../shared/news';
import { log } from '../../util/logger';
import { textsAreReady } from '../common_start';
import { listen } from '../connect';
import { startLook } from '../main_look';
import { showStatus } from '../status_page';
import { loadMessaging } from './load_messaging';
import { startBackgroundWork } from './start_background';

let root: Root | undefined;

window.Events = {
  async shutdown() {
    await saveChangedDumps();
    await Data.shutdown();
  },
};
document.title = window.getTitle();
await Promise.all([textsAreReady, Storage.fetch()]);
await startLook();
document.body.classList.toggle('rtl', rtlLocales.includes(getCrowdinLocale()));

if (Registration.isDone() && !isSignInByLinking()) {
  await failBrokenOffMessages(readPendingIds());
  await loadMessaging();
  await openInbox();
} else {
  listenToNews('accountReady', () => void openInbox());
  listen('deployment-found', showStatus);
  showStatus();
}

async function openInbox(): Promise<void> {
  if (root) return;
  root = createRoot(document.getElementById('root')!);
  initExpiringMessageListener();
  // some screens look their texts up while they load
  const [{ startStore }, { VessaInboxView }] = await Promise.all([
    import('../../store/start_store'),
    import('../../screens/window/VessaInboxView'),
  ]);
  root.render(<VessaInboxView store={await startStore()} />);
  startBackgroundWork().catch(error => log.error('the work in the background has ended', error));
}
