/** Adds notifications for received messages and calls. */
import { tr } from '../../localization/locale_tools';
import { log } from '../../util/logger';
import { DecryptedAttachmentsManager } from '../attachments/decrypted_attachments_manager';
import { getKnownAccount, isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { findMentions } from '../messages/texts/mentions';
import { announce } from '../notifications/announcements';
import type { NotificationEntry } from '../notifications/notification_texts';
import { Notifications } from '../notifications/notifications';
import { BlockedNumberController } from './blocked_contacts';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';

/**
 * Adds a notification unless the author is blocked or the settings of the conversation forbid it. For a
 * reaction, `message` contains only the reaction, and `reactedTo` is our message.
 */
export async function notify(
  convo: ConversationModel,
  message: MessageModel,
  reactedTo?: MessageModel,
): Promise<void> {
  const source = message.get('source') ?? '';
  const author = getKnownAccount(source) ?? source;
  if (!message.isIncoming() || BlockedNumberController.isBlocked(author)) return;
  const isRequest =
    !convo.isApproved() && !convo.isOpenGroupV2() && (convo.isPrivate() || convo.isClosedGroupV2());
  if (isRequest) {
    log.info(`notify: no notification for further messages of a request: ${convo.idForLogging()}`);
    return;
  }
  // Posts from before we joined a community need no notification.
  const postedAt = message.get('serverTimestamp');
  if (postedAt && postedAt < convo.getLastJoinedTimestamp()) return;
  const setting = convo.getNotificationsFor();
  if (setting === 'disabled') return;
  if (setting === 'mentions_only' && !(await isAboutUs(message))) return;
  const sender = await ConvoHub.use().getOrCreateAndWait(source, 'private');
  const emoji = message.get('reaction')?.emoji;
  const stored = reactedTo ?? message;
  add(convo, {
    conversationId: convo.id,
    messageId: stored.id,
    ...(reactedTo && emoji && { reaction: { emoji, sentAt: message.getSentAt() ?? 0 } }),
    iconUrl: await getNotificationIcon(convo),
    isExpiringMessage: willDisappear(stored),
    message: message.getNotificationText(),
    title: sender.getNicknameOrRealUsernameOrPlaceholder(),
  });
}

/**
 * Adds a notification for the first message of a stranger. The notification contains neither their name nor
 * their text.
 */
export function notifyOfRequest(convo: ConversationModel, message: MessageModel): void {
  if (convo.getNotificationsFor() !== 'all') return;
  add(convo, {
    conversationId: convo.id,
    messageId: message.id,
    iconUrl: undefined,
    isExpiringMessage: false,
    message: tr('messageRequestsNew'),
    title: '',
  });
}

/**
 * Adds the notification of a ringing call, unless `isRinging` returns false once the notification is ready.
 */
export async function notifyIncomingCall(
  convo: ConversationModel,
  callId: string,
  isRinging: () => boolean,
): Promise<void> {
  if (!mayNotifyOfCalls(convo)) return;
  const name = convo.getNicknameOrRealUsernameOrPlaceholder();
  const iconUrl = await getNotificationIcon(convo);
  if (!isRinging()) return;
  Notifications.addNotification({
    conversationId: convo.id,
    messageId: callId,
    isCall: true,
    iconUrl,
    isExpiringMessage: false,
    message: tr('callsIncoming', { name }),
    title: name,
  });
}

/**
 * Replaces the notification "incoming call" by one about the missed call. `message` is the entry about the
 * missed call in the chat.
 */
export async function notifyMissedCall(
  convo: ConversationModel,
  message: MessageModel,
): Promise<void> {
  if (!mayNotifyOfCalls(convo)) return;
  add(convo, {
    conversationId: convo.id,
    messageId: message.id,
    iconUrl: await getNotificationIcon(convo),
    isExpiringMessage: willDisappear(message),
    message: message.getNotificationText(),
    title: convo.getNicknameOrRealUsernameOrPlaceholder(),
  });
}

/** Adds a notification. While the window has the focus, screen readers read it instead. */
function add(convo: ConversationModel, entry: NotificationEntry): void {
  Notifications.addNotification(entry);
  announce({ ...entry, chatName: convo.getNicknameOrRealUsernameOrPlaceholder() });
}

const willDisappear = (message: MessageModel) => message.getExpireTimerSeconds() > 0;

const mayNotifyOfCalls = (convo: ConversationModel) =>
  convo.isPrivate() && convo.getNotificationsFor() !== 'disabled';

async function isAboutUs(message: MessageModel): Promise<boolean> {
  const mentioned = findMentions(message.get('body') ?? '');
  return mentioned.some(isUsAnyTolvanFromCache) || getQuotedMessageAuthorIsUs(message);
}

/** Returns true if the message is a reply to one of ours. */
async function getQuotedMessageAuthorIsUs(message: MessageModel): Promise<boolean> {
  const quote = message.getQuotedMessage();
  if (!quote) return false;
  const convoId = message.getConversationId();
  const quoted = await StoredMessages.getMessagesByConvoIdAndSentAt([
    { convoId, sentAt: quote.timestamp },
  ]);
  const author = quoted?.[0]?.get('source');
  return author ? isUsAnyTolvanFromCache(author) : false;
}

/** Returns the URL of the conversation's decrypted picture. */
async function getNotificationIcon(convo: ConversationModel): Promise<string | undefined> {
  const path = convo.getShownProfile().getAvatarInProfilePath();
  if (!path) return undefined;
  try {
    const url = await DecryptedAttachmentsManager.getDecryptedMediaUrl(path, 'image/jpeg', true);
    if (!url) log.error('Could not decrypt avatar stored locally for getNotificationIcon..');
    return url || undefined;
  } catch (error) {
    log.warn(`loading the notification icon of ${convo.idForLogging()} failed:`, error);
    return undefined;
  }
}
