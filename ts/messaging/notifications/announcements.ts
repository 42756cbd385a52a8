/**
 * Tells screen readers about new and failed messages while the window has the focus. At other times, there are
 * notifications for that.
 */
import partition from 'lodash/partition.js';
import throttle from 'lodash/throttle.js';
import { tr } from '../../localization/locale_tools';
import { tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { isWindowFocused } from '../../util/window_focus';
import { getOpenConversationId } from '../conversations/open_conversation';
import type { MessageModel } from '../messages/message';
import { getNotificationDetails, type NotificationEntry } from './notification_texts';
import { readNotificationSetting } from './notifications';

export interface Announcement extends NotificationEntry {
  chatName: string;
}

/** What arrives within this time after an announcement is announced together. */
const PAUSE_MS = 5 * DURATION.SECONDS;

let waiting: Announcement[] = [];

export function announce(entry: Announcement): void {
  if (!isWindowFocused()) return;
  // macOS keeps notifications, but not announcements, so these may contain disappearing messages.
  waiting.push({ ...entry, isExpiringMessage: false });
  announceWaiting();
}

export function announceFailure(message: MessageModel): void {
  const name = message.getConversation()?.getNicknameOrRealUsernameOrPlaceholder();
  if (!isWindowFocused() || !name || message.isControlMessage()) return;
  tell('announcement', `${name}: ${tr('messageStatusFailedToSend')}`);
}

const announceWaiting = throttle(() => {
  const id = getOpenConversationId();
  const [here, elsewhere] = partition(waiting, ({ conversationId }) => conversationId === id);
  waiting = [];
  const setting = readNotificationSetting();
  const texts = [
    describe(here, setting),
    // Read the text of the open chat only.
    describe(elsewhere.map(addChat), setting === 'message' ? 'name' : setting),
  ];
  const text = texts.filter(Boolean).join('. ');
  if (text) tell('announcement', text);
}, PAUSE_MS);

function describe(...[entries, setting]: Parameters<typeof getNotificationDetails>): string {
  const { title, message } = getNotificationDetails(entries, setting) ?? {};
  return [title, message].filter(Boolean).join(': ');
}

function addChat(entry: Announcement): Announcement {
  const { title, chatName } = entry;
  return title && title !== chatName ? { ...entry, title: `${title}, ${chatName}` } : entry;
}
