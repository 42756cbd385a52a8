/** Builds the copies of sent messages for our other devices. */
import { PellamService } from '../../../../protos';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import type { ExpireUpdate } from '../../disappearing/rules';
import { ExpirationTimerUpdateMessage } from './control_messages';
import { type AttachmentPointer, VisibleMessage } from './visible_messages';

/**
 * Read once at load from the protobuf enum, so the comparison below uses the same number that is
 * sent.
 */
const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

/**
 * Builds the copy of a sent message. Our other devices show it in the conversation `syncTarget`. It does not
 * contain our profile, which they have already.
 */
export function buildSyncMessage(
  dbMessageIdentifier: string,
  dataMessage: PellamService.DataMessage,
  syncTarget: string,
  sentTimestamp: number,
  expireUpdate: ExpireUpdate | null,
): ExpirationTimerUpdateMessage | VisibleMessage {
  // Plain objects with the same fields are refused too. copyContent calls preview.map without a
  // check, which relies on the empty list that a DataMessage instance has by default.
  if (!(dataMessage instanceof PellamService.DataMessage)) {
    throw new Error('buildSyncMessage with something else than a DataMessage');
  }
  // The first test catches undefined, 0 and NaN, the second catches strings and Long objects. The
  // copy must carry the time of the original, because receivers identify a message by it.
  if (!sentTimestamp || typeof sentTimestamp !== 'number') {
    throw new Error('Tried to build a sync message without a sentTimestamp');
  }
  const params = {
    dbMessageIdentifier,
    createAtNetworkTimestamp: sentTimestamp,
    syncTarget,
    expirationType: expireUpdate?.expirationType,
    expireTimer: expireUpdate?.expirationTimer,
  };
  // Both conditions are needed. The new timer travels in params and not in dataMessage, so without
  // expireUpdate there is nothing to announce and the message is copied as a visible one.
  if (dataMessage.flags === EXPIRATION_TIMER_UPDATE && expireUpdate) {
    return new ExpirationTimerUpdateMessage(params);
  }
  return new VisibleMessage({ ...params, ...copyContent(dataMessage) });
}

function copyContent({
  body,
  attachments,
  quote,
  preview,
  reaction,
  communityInvitation: invitation,
}: PellamService.DataMessage) {
  // Quotes, reactions and invitations without their key field (id, emoji, url) become undefined
  // instead of half-filled objects. A quote keeps only its time and author.
  return {
    body: body ?? undefined,
    attachments: attachments as AttachmentPointer[],
    quote: quote?.id
      ? { timestamp: longOrNumberToNumber(quote.id), author: quote.author ?? '' }
      : undefined,
    preview: preview.map(({ url, title, image }) => ({
      url: url ?? undefined,
      title: title ?? undefined,
      image: image as AttachmentPointer | null,
    })),
    reaction: reaction?.emoji
      ? {
          id: longOrNumberToNumber(reaction.id ?? 0),
          author: reaction.author ?? '',
          emoji: reaction.emoji,
          action: reaction.action ?? PellamService.DataMessage.Reaction.Action.REACT,
        }
      : undefined,
    communityInvitation: invitation?.url
      ? { url: invitation.url, name: invitation.name ?? '' }
      : undefined,
  };
}
