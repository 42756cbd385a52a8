/** Starts and stops downloads when the network connection changes. */
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { Notifications } from '../../messaging/notifications/notifications';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

/**
 * Notifications are held back for this long after reconnecting, because many messages arrive at once. If the
 * connection breaks off meanwhile, the time does not start again.
 */
const SILENCE = 10 * DURATION.SECONDS;
/** Interruptions of the connection that are shorter than this are ignored. */
const LONGEST_GAP = DURATION.SECONDS;

let isFollowed = false;
let disconnectTimer: ReturnType<typeof setTimeout> | undefined;
let isSilent = false;

/**
 * Starts to react to changes of the network connection. Call it once there is an account. Further calls do
 * nothing.
 */
export function connect(): void {
  if (isFollowed) return;
  isFollowed = true;
  window.addEventListener('offline', onOffline);
  window.addEventListener('online', onOnline);
  if (navigator.onLine) {
    goOnline();
    return;
  }
  log.warn('Starting up offline; will connect when we have network access');
  window.readyForUpdates();
  Notifications.enable();
}

function goOnline(): void {
  log.info('connect');
  holdBackNotifications();
  window.isOnline = true;
  AttachmentDownloads.start().catch(error => log.error('could not start downloads:', error));
}

function holdBackNotifications(): void {
  Notifications.disable();
  if (isSilent) return;
  isSilent = true;
  setTimeout(() => {
    isSilent = false;
    Notifications.enable();
  }, SILENCE);
}

function onOffline(): void {
  log.info('offline');
  clearTimeout(disconnectTimer);
  disconnectTimer = setTimeout(() => {
    log.info('disconnect');
    disconnectTimer = undefined;
    AttachmentDownloads.stop();
    window.isOnline = false;
  }, LONGEST_GAP);
}

function onOnline(): void {
  log.info('online');
  if (disconnectTimer === undefined) {
    goOnline();
    return;
  }
  log.warn('Already online. Had a blip in online/offline status.');
  clearTimeout(disconnectTimer);
  disconnectTimer = undefined;
}
