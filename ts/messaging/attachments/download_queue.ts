import type { ConversationModel } from '../conversations/conversation';
import type { MessageModel } from '../messages/message';
import { stillToCome } from '../still_to_come';

/** Of a message that has just been stored. Only what comes from people whom we trust is fetched unasked. */
export async function queueAttachmentDownloads(
  _message: MessageModel,
  _convo: ConversationModel,
): Promise<void> {
  stillToCome('the download of files');
}
