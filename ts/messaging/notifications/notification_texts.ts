import { tEnglish, tr } from '../../localization/locale_tools';
import { isMacOS } from '../../util/os';
import type { NotificationSetting } from './notification_status';

/** One message or call that the user has not seen. */
export interface NotificationEntry {
  conversationId: string;
  /** The id of the message. For a ringing call, the id of the call. For a reaction, the id of our message. */
  messageId?: string;
  isCall?: boolean;
  reaction?: { emoji: string; sentAt: number };
  /** The sender's name. Empty for a message request. */
  title: string;
  message: string;
  iconUrl?: string | null;
  /** True for a disappearing message. */
  isExpiringMessage: boolean;
}

export interface NotificationDetails {
  title: string;
  message: string;
  iconUrl?: string | null;
}

/** Returns the entry that a notification shows and opens. A ringing call comes before all messages. */
export const pickMainEntry = (entries: NotificationEntry[]): NotificationEntry | undefined =>
  entries.findLast(({ isCall }) => isCall) ?? entries.at(-1);

/** Returns the text of the single notification for all entries, with as much detail as the user allows. */
export function getNotificationDetails(
  entries: NotificationEntry[],
  setting: NotificationSetting,
): NotificationDetails | null {
  const last = pickMainEntry(entries);
  if (!last || setting === 'off') return null;
  if (last.isCall) {
    const { title, message, iconUrl } = last;
    return setting === 'name' || setting === 'message'
      ? { title, message, iconUrl }
      : { title: tEnglish('appName'), message: tr('callsIncomingUnknown') };
  }
  const countLabel = tr('messageNew', { count: entries.length });
  // macOS keeps notifications in its history, so never show the text of a disappearing message there.
  const mustBeSilent = isMacOS() && last.isExpiringMessage;
  if (mustBeSilent || (setting !== 'name' && setting !== 'message')) {
    return { title: tEnglish('appName'), message: countLabel };
  }
  const { title, message, iconUrl } = last;
  // Only message requests have no title. Their text reveals neither the sender nor the message, so show it
  // even if the user wants to see only names.
  if (!title) return { title: setting === 'name' || entries.length > 1 ? countLabel : '', message };
  const mostRecent = tr('notificationsMostRecent', { name: title });
  const isOnly = entries.length === 1;
  if (setting === 'name') {
    return { title: countLabel, message: isOnly ? `${tr('from')} ${title}` : mostRecent, iconUrl };
  }
  return {
    title: isOnly ? title : countLabel,
    message: isOnly ? message : `${mostRecent}: ${message}`,
    iconUrl,
  };
}
