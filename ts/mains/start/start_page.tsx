/** Shows the messenger to whoever has an account, and the way to one to everybody else. */
import { lazy } from 'react';
import { createRoot } from 'react-dom/client';
import './answers';
import { Registration } from '../../account/registration';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { isSignInByLinking, Storage } from '../../data/storage';
import { rtlLocales } from '../../localization/constants';
import { getCrowdinLocale } from '../../localization/shared';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { saveChangedDumps } from '../../messaging/config_sync/save_dumps';
import { initExpiringMessageListener } from '../../messaging/disappearing/expiry_timer';
import { loadMessaging } from '../../messaging/load_messaging';
import { failBrokenOffMessages } from '../../messaging/sending/broken_off';
import { readPendingIds } from '../../messaging/sending/queue/pending_message_cache';
import { listen } from '../../shared/news';
import { log } from '../../util/logger';
import { textsAreReady } from '../common_start';
import { startLook } from '../main_look';
import { startBackgroundWork } from './start_background';

/** The page's only one: a second would leave what the first has drawn alive and out of sight. */
const root = createRoot(document.getElementById('root')!);
let isInboxOpen = false;

const OpenUrlModal = lazy(() => import('../../screens/dialogs/open_link/OpenUrlModal'));

window.Events = {
  async shutdown() {
    AttachmentDownloads.stop();
    await saveChangedDumps();
    await Data.shutdown();
  },
};
document.title = window.getTitle();
await Promise.all([textsAreReady, Storage.fetch()]);
await startLook();
// the browser begins with the last zoom, which may have been that of another account
window.updateZoomFactor();
document.body.classList.toggle('rtl', rtlLocales.includes(getCrowdinLocale()));

if (Registration.isDone() && !isSignInByLinking()) {
  await failBrokenOffMessages(readPendingIds());
  await loadMessaging();
  await openInbox();
} else {
  listen('inboxToOpen', async () => {
    // the database has been emptied meanwhile, and the first look with it
    await startLook();
    await openInbox();
  });
  const { VessaRegistrationView } = await import(
    '../../screens/onboarding/registration/VessaRegistrationView'
  );
  root.render(<VessaRegistrationView OpenUrlModal={OpenUrlModal} />);
}

async function openInbox(): Promise<void> {
  if (isInboxOpen) return;
  isInboxOpen = true;
  window.setAutoHideMenuBar(Storage.getBoolOr(SettingsKey.settingsMenuBar, true));
  initExpiringMessageListener();
  // some screens look their texts up while they load
  const [{ startStore }, { VessaInboxView }] = await Promise.all([
    import('../../store/start_store'),
    import('../../screens/window/VessaInboxView'),
  ]);
  root.render(<VessaInboxView store={await startStore()} />);
  startBackgroundWork().catch(error => log.error('the work in the background has ended', error));
}
