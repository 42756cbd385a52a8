import { JobQueue } from '../../util/job_queue';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';

const changes = new JobQueue();

/**
 * Changes the files of a message. Returns false if the message was deleted. Changes run one after the other,
 * because several files may arrive at the same time and all are stored in the message's record.
 */
export function changeMessageFiles(
  messageId: string,
  change: (message: MessageModel) => void | Promise<void>,
): Promise<boolean> {
  return changes.add(async () => {
    const message = await StoredMessages.getMessageById(messageId, true);
    if (!message || message.isMarkedAsDeleted()) return false;
    await change(message);
    if (!(await message.commit())) return false;
    if (!message.isMarkedAsDeleted()) return true;
    // The message was deleted while its files were being changed, so remove its files.
    message.set({ attachments: undefined, preview: undefined });
    await message.commit();
    return false;
  });
}
