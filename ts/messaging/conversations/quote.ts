import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import { getAbsoluteAttachmentPath } from '../../shared/attachment_paths';
import type { StoredPicture } from '../../shared/attachment_records';
import { roomHasBlindEnabled } from '../../shared/config_records';
import type { QuotedMessageDraft } from '../../shared/message_records';
import { log } from '../../util/logger';
import { findCachedOurBlindedPubkeyOrLookItUp } from '../communities/blinded_ids';
import { OpenGroupData } from '../communities/rooms';
import type { MessageModel } from '../messages/message';
import type { ConversationModel } from './conversation';

/**
 * Returns the quote for a reply to this message. Returns null if the message has no date, since other devices
 * find the quoted message by its date.
 */
export async function makeQuote(
  convo: ConversationModel,
  quotedMessage: MessageModel,
): Promise<QuotedMessageDraft | null> {
  const referencedMessageSentAt = quotedMessage.getSentAt();
  if (!referencedMessageSentAt) {
    log.warn('tried to make a quote without a sent_at timestamp');
    return null;
  }
  return {
    author: await findAuthor(convo, quotedMessage.getSource() ?? ''),
    text: quotedMessage.get('body'),
    attachments: getQuoteAttachment(quotedMessage),
    referencedMessageSentAt,
    convoId: convo.id,
    id: quotedMessage.id,
    quotedAt: Date.now(),
  };
}

/**
 * Returns at most one attachment: the first usable file or, if the message has no files, the image of a link
 * preview.
 */
function getQuoteAttachment(message: MessageModel) {
  const attachments = message.getAttachments() ?? [];
  if (attachments.length > 0) {
    const usable = attachments.find(
      ({ contentType, pending, error }) => contentType && !pending && !error,
    );
    if (!usable) return [];
    const { contentType, fileName = null, thumbnail } = usable;
    return [{ contentType, fileName, thumbnail: makeThumbnail(thumbnail) }];
  }
  const image = message.getPreview()?.find(preview => preview.image?.path)?.image;
  if (!image) return [];
  return [{ contentType: image.contentType, fileName: null, thumbnail: makeThumbnail(image) }];
}

function makeThumbnail(picture: Partial<StoredPicture> | null | undefined) {
  if (!picture?.path) return null;
  return { ...picture, objectUrl: getAbsoluteAttachmentPath(picture.path) };
}

/**
 * Returns the author's id as the other members know it. In many communities, our own id is not our account
 * id.
 */
async function findAuthor(convo: ConversationModel, source: string): Promise<string> {
  if (!convo.isOpenGroupV2() || !UserUtils.isUsFromCache(source)) return source;
  const room = OpenGroupData.getV2OpenGroupRoom(convo.id);
  if (!room || !roomHasBlindEnabled(room)) return source;
  return findCachedOurBlindedPubkeyOrLookItUp(room.serverPublicKey, await getSodiumRenderer());
}
