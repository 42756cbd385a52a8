/** Files of strangers stay where they are until the user trusts whoever has sent them. */
import { Data } from '../../data/data';
import type { ConversationModel } from '../conversations/conversation';
import type { MessageModel } from '../messages/message';
import { queueAttachmentDownloads } from './download_queue';

/** Older ones wait for a click on their message. */
const FETCHED_MESSAGES = 100;

/** Fetches the files of the message first, and then those of the newest ones. */
export async function trustSender(message: MessageModel, sender: ConversationModel): Promise<void> {
  sender.setIsTrustedForAttachmentDownload(true);
  await sender.commit();
  await queueAttachmentDownloads(message, sender);
  const newest = await Data.getLastMessagesByConversation({
    conversationId: sender.id,
    limit: FETCHED_MESSAGES,
    skipTimerInit: true,
  });
  const others = newest.filter(one => one.id !== message.id && !one.isOutgoing());
  await Promise.all(others.map(one => queueAttachmentDownloads(one, sender)));
}
