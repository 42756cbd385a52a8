/** Returns the props that the timeline needs for messages of every kind. */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type {
  LinkPreviewEntry,
  LinkPreviewProps,
  PropsForMessage,
} from '../../../shared/message_records';
import { log } from '../../../util/logger';
import { omitUndefined } from '../../../util/object_utils';
import type { MessageModel } from '../message';
import { getPropsForAttachment } from './attachment_props';

export function getPropsForMessage(message: MessageModel): PropsForMessage {
  const record = message.attributes;
  const { attachments, reacts } = record;
  // Many fields end in `|| undefined`, so false, 0 and empty text count as absent, and so do empty
  // lists of attachments and empty reactions. `timestamp` and `sender` have fallbacks instead.
  return omitUndefined({
    id: message.id,
    direction: message.isIncoming() ? 'incoming' : 'outgoing',
    timestamp: record.sent_at || 0,
    sender: message.getSource() ?? '',
    convoId: record.conversationId,
    text: record.body || undefined,
    isDeleted: record.isDeleted || undefined,
    messageHash: record.messageHash || undefined,
    receivedAt: record.received_at || undefined,
    serverTimestamp: record.serverTimestamp || undefined,
    serverId: record.serverId || undefined,
    ...getExpiryProps(message),
    isTrustedForAttachmentDownload: message.isTrustedForAttachmentDownload() || undefined,
    isUnread: message.isUnread() || undefined,
    isExpired: message.isExpired() || undefined,
    previews: getPropsForPreview(record.preview),
    reacts: reacts && Object.keys(reacts).length > 0 ? reacts : undefined,
    quote: message.getQuotedMessage(),
    status: getMessagePropStatus(message),
    attachments: attachments?.length
      ? attachments.map(attachment => getPropsForAttachment(attachment))
      : undefined,
  });
}

/**
 * Returns the status that is shown below the message. Returns "read" only if the user also sends read
 * receipts.
 */
export function getMessagePropStatus(message: MessageModel): PropsForMessage['status'] {
  // Comes before the test of the direction, so even an incoming message or a notice shows its
  // error.
  if (message.hasErrors()) return 'error';
  const isNotice =
    message.isDataExtractionNotification() ||
    message.isCallNotification() ||
    message.isInteractionNotification();
  // Group updates aren't among these notices, so our own ones go on to get a status. The text
  // about invited members depends on it.
  if (!message.isOutgoing() || isNotice) return undefined;
  const { read_by: readers, sent, sent_to: destinations } = message.attributes;
  // With the setting off, a message that has readers isn't left without a status: it goes on to
  // the next test.
  if (readers?.length && Storage.getBoolOr(SettingsKey.settingsReadReceipt, false)) return 'read';
  if (sent || destinations?.length) return 'sent';
  // Without this test, a deleted message that was never sent would look as if it were still being
  // sent.
  return message.isMarkedAsDeleted() ? undefined : 'sending';
}

function getExpiryProps(message: MessageModel) {
  const expirationType = message.getExpirationType() || undefined;
  // The timer is in seconds, the props in milliseconds: 30 becomes 30000. A timer of 0 means no
  // duration and becomes undefined.
  const expirationDurationMs = message.getExpireTimerSeconds() * 1000 || undefined;
  const start = message.getExpirationStartTimestamp();
  // A time of expiry needs a type, a duration and a start. A timer of 30 seconds that started at
  // 1000000 expires at 1030000; before it starts, only its type and duration are known.
  const isCounting = expirationType && expirationDurationMs && start;
  return {
    expirationType,
    expirationDurationMs,
    expirationTimestamp: isCounting ? start + expirationDurationMs : undefined,
  };
}

function getPropsForPreview(previews?: LinkPreviewEntry[]): LinkPreviewProps[] | undefined {
  if (!previews?.length) return undefined;
  return previews.map(preview => {
    // `new URL` throws on an invalid address. Checking first lets such a preview appear with an
    // empty domain.
    const domain = URL.canParse(preview.url) ? new URL(preview.url).hostname : '';
    // Catches a failure for each preview separately, so that a bad image costs only that image,
    // not the props of the whole message.
    try {
      return { ...preview, domain, image: getPropsForAttachment(preview.image) };
    } catch (error) {
      log.info('Failed to show preview', error);
      return { ...preview, domain, image: null };
    }
  });
}
