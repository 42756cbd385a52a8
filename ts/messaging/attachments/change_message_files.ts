import { JobQueue } from '../../util/job_queue';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';

const changes = new JobQueue();

/**
 * Changes the files of a message. All files are in the message's record and can arrive at the same time, so
 * changes run one after the other, and each one reads the message again. Returns false if the message was
 * deleted.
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
