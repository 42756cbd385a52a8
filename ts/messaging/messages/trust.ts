import { UserUtils } from '../../identity/user';
import { log } from '../../util/logger';
import { ConvoHub } from '../conversations/registry';
import type { MessageModel } from './message';

/** Returns true if the files of the message may be downloaded without asking the user. */
export function isTrustedForAttachmentDownload(message: MessageModel): boolean {
  try {
    if (message.getConversation()?.isGroup()) return true;
    const sender = message.getSource();
    if (!sender) return false;
    if (UserUtils.isUsFromCache(sender)) return true;
    return ConvoHub.use().get(sender)?.getIsTrustedForAttachmentDownload() ?? false;
  } catch (error) {
    log.warn('isTrustedForAttachmentDownload: error; ', (error as Error).message);
    return false;
  }
}
