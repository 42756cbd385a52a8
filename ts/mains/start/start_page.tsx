/** Shows the messenger if there is an account, otherwise the onboarding. */
import { lazy } from 'react';
import { createRoot } from 'react-dom/client';
import { addAccelerator } from '../../../runtime/page';
import './callbacks';
import { Registration, restoreLostMarks } from '../../account/registration';
import { Data } from '../../data/data';
import { isMenuBarHidden } from '../../data/main_settings';
import { SettingsKey } from '../../data/settings_key';
import { isSignInByLinking, Storage } from '../../data/storage';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { silenceRingtone } from '../../messaging/calls/ringtone';
import { saveChangedDumps } from '../../messaging/config_sync/save_dumps';
import { initExpiringMessageListener } from '../../messaging/disappearing/expiry_timer';
import { loadMessaging } from '../../messaging/load_messaging';
import { Notifications } from '../../messaging/notifications/notifications';
import { listen, tell } from '../../shared/events';
import { keepEmojiChoices } from '../../ui/emoji/choices';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { waitForUnfinishedWork } from '../../util/unfinished_work';
import { textsAreReady } from '../common_start';
import { startLook } from '../main_look';
import { attempt } from './attempt';
import { cleanUpMessages, manageExpiringData, noteLaunch } from './clean_up';
import { connect } from './connection';
import { StartFailure } from './StartFailure';
import { startBackgroundWork } from './start_background';

/**
 * How long closing the page may wait for unfinished work, for example an upload. Keep it well below a minute.
 * After that time, the main process closes the page, even if the configuration is not saved yet.
 */
const LONGEST_WAIT = 30 * DURATION.SECONDS;
/**
 * How long closing may still wait after the user has started the application again, who sees no window then.
 */
const LONGEST_WAIT_FOR_RESTART = 3 * DURATION.SECONDS;
const startedAgain = new Promise<void>(resolve => listen('startedAgain', resolve));

/** The page's only React root. A second one would leave the first mounted but invisible. */
const root = createRoot(document.getElementById('root')!, { onUncaughtError: showFailure });
let isInboxOpen = false;

const OpenUrlModal = lazy(() => import('../../screens/dialogs/open_link/OpenUrlModal'));

window.Events = {
  async shutdown() {
    AttachmentDownloads.stop();
    // The window is already hidden, but messages and calls may arrive until the work below has ended.
    Notifications.close();
    silenceRingtone();
    await finishWork();
    await Data.shutdown();
  },
};
for (const keys of ['F5', 'Ctrl+r']) addAccelerator(keys, reload);
window.addEventListener('focus', () => Notifications.clear());
window.addEventListener('pagehide', () => Notifications.close());
document.title = window.getTitle();
await showFirstView().catch(showFailure);

async function showFirstView(): Promise<void> {
  await Promise.all([textsAreReady, fetchSettings()]);
  await attempt('set the theme', startLook);
  // Apply the zoom from the settings. The browser keeps the last zoom, which may be that of a deleted
  // account.
  window.updateZoomFactor();
  await attempt('restore lost settings of the registration', restoreLostMarks);
  void attempt('save the version and the number of launches', noteLaunch);
  manageExpiringData();
  if (Registration.isDone() && !isSignInByLinking()) {
    await Promise.all([attempt('clean up unsent messages', cleanUpMessages), loadMessaging()]);
    connect();
    await openInbox();
  } else {
    await showRegistrationView();
  }
}

/** Hangs up, and waits until what the user has sent or changed is stored. */
async function finishWork(): Promise<void> {
  tell('windowHidden');
  await Promise.race([
    waitForUnfinishedWork(),
    sleepFor(LONGEST_WAIT),
    startedAgain.then(() => sleepFor(LONGEST_WAIT_FOR_RESTART)),
  ]);
  await saveChangedDumps();
}

/** Loads the page again. The database stays open, and the drafts survive (see `drafts.ts`). */
async function reload(): Promise<void> {
  await finishWork();
  location.reload();
}

/** Loads the settings. Resolves even if migrating old ones has failed. */
function fetchSettings(): Promise<void> {
  return new Promise((resolve, reject) => {
    Storage.onready(resolve);
    Storage.fetch().catch(error => {
      log.error('could not load or migrate all settings:', error);
      reject(error);
    });
  });
}

async function showRegistrationView(): Promise<void> {
  listen('accountReady', connect);
  listen('inboxToOpen', () => {
    // Creating an account has emptied the database, so set the default theme again.
    attempt('set the theme', startLook).then(openInbox).catch(showFailure);
  });
  const { VessaRegistrationView } = await import(
    '../../screens/onboarding/registration/VessaRegistrationView'
  );
  root.render(<VessaRegistrationView OpenUrlModal={OpenUrlModal} />);
}

async function openInbox(): Promise<void> {
  if (isInboxOpen) return;
  isInboxOpen = true;
  window.setAutoHideMenuBar(isMenuBarHidden());
  initExpiringMessageListener();
  keepEmojiChoices(Storage.get(SettingsKey.emojiChoices, {}), choices => {
    Storage.put(SettingsKey.emojiChoices, choices).catch(error =>
      log.warn('the choices in the emoji picker were not saved:', error),
    );
  });
  // Import these modules after the texts have loaded, because some of them look texts up while they load.
  const [{ startStore }, { VessaInboxView }] = await Promise.all([
    import('../../store/start_store'),
    import('../../screens/window/VessaInboxView'),
  ]);
  const store = await startStore();
  root.render(<VessaInboxView store={store} />);
  void startBackgroundWork(store.dispatch);
}

/** Shows the error page. Also called if rendering has failed and React has unmounted everything. */
function showFailure(error: unknown): void {
  log.error('could not start or render the page:', error);
  root.render(<StartFailure error={error} />);
}
