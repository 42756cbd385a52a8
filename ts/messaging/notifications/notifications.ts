/** The page's desktop notifications. */
import type { showNotification } from '../../../runtime/page';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { listen, tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { isLinux } from '../../util/os';
import { isWindowFocused } from '../../util/window_focus';
import { StoredMessages } from '../messages/stored_messages';
import { NotificationQueue } from './notification_queue';
import type { NotificationSetting } from './notification_status';
import type { NotificationEntry } from './notification_texts';

const COALESCING_MS = 2 * DURATION.SECONDS;
const APP_ICON = '/images/vessa/vessa_icon.png';

declare global {
  interface Window {
    drawAttention: () => void;
    showWindow: () => void;
  }
}

/**
 * Created on the first playback and reused, so the file is not loaded before a sound is needed.
 */
let sound: HTMLAudioElement | undefined;
/**
 * Stays undefined until `openNotifications` has run. Until then, `show` below throws.
 */
let showOnDesktop: typeof showNotification | undefined;

/** Injects the function that shows desktop notifications. Call it once when the page starts. */
export function openNotifications(show: typeof showNotification): void {
  showOnDesktop = show;
}

/** Returns how much notifications may say. */
export const readNotificationSetting = (): NotificationSetting =>
  Storage.get<NotificationSetting>(SettingsKey.settingsNotification) || 'message';

export const Notifications = new NotificationQueue({
  isWindowFocused,
  // Each call reads the storage anew, so a changed setting needs no new queue.
  readSettings: () => ({
    content: readNotificationSetting(),
    hasSound: Storage.getBoolOr(SettingsKey.settingsAudioNotification, false),
  }),
  show({ title, message, iconUrl }, conversationId) {
    if (!showOnDesktop) throw new Error('openNotifications has not been called');
    window.drawAttention();
    return showOnDesktop({
      title,
      body: message,
      icon: iconUrl || (isLinux() ? APP_ICON : undefined),
      onClick() {
        window.showWindow();
        tell('conversationToOpen', { conversationId });
      },
    });
  },
  playSound() {
    sound ??= new Audio('/sound/new_message.mp3');
    // `play()` returns a promise that rejects if the browser refuses playback. Without the catch,
    // that would be an unhandled rejection.
    void sound.play().catch(error => log.warn(`playing the notification sound failed: ${error}`));
  },
  // The inner call reaches the module function below, not this property. If the check fails, the
  // entry counts as current, so an error does not suppress a notification.
  isOutdated: entry =>
    isOutdated(entry).catch(error => {
      log.warn('checking whether a notification is outdated failed:', error);
      return false;
    }),
  postpone: task => void setTimeout(task, COALESCING_MS),
});

// Close notifications when their messages are deleted, or when their sender is blocked or deleted.
listen('messagesGone', ({ conversationId, messageIds }) => {
  // Without message ids, the whole conversation is cleared. An empty list is truthy and so does
  // not lead there.
  if (messageIds) Notifications.clearByMessageIds(messageIds);
  else Notifications.clearByConversationID(conversationId);
});
listen('contactBlocked', id => Notifications.clearByConversationID(id));
listen('contactDeleted', id => Notifications.clearByConversationID(id));

async function isOutdated(entry: NotificationEntry): Promise<boolean> {
  const { messageId, isCall, reaction, conversationId } = entry;
  // Without a message id there is nothing to look up, and for calls the read state is not
  // consulted.
  if (!messageId || isCall) return false;
  const message = await StoredMessages.getMessageById(messageId, true);
  if (!message || message.isMarkedAsDeleted()) return true;
  if (message.getConversation()?.getNotificationsFor() === 'disabled') return true;
  // A plain message is outdated once read. A reaction depends instead on whether it still exists.
  if (!reaction) return !message.isUnread();
  // A Map holds just the message's own entries, so a key such as "constructor" finds no inherited
  // property.
  const reacts = new Map(Object.entries(message.getReacts() ?? {}));
  // If the emoji has no entry left, the lookup gives undefined and the negation true: the reaction
  // is outdated. The same holds if its senders no longer include `conversationId`.
  return !reacts.get(reaction.emoji)?.senders.includes(conversationId);
}
