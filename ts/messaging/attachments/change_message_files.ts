import { Data } from '../../data/data';
import { JobQueue } from '../../util/job_queue';
import type { MessageModel } from '../messages/message';

const changes = new JobQueue();

/**
 * The files of one message arrive at any time and share a record: changes come one after the other, and
 * each reads the message anew. False when it is deleted by then.
 */
export function changeMessageFiles(
  messageId: string,
  change: (message: MessageModel) => void | Promise<void>,
): Promise<boolean> {
  return changes.add(async () => {
    const message = await Data.getMessageById(messageId, true);
    if (!message || message.isMarkedAsDeleted()) return false;
    await change(message);
    if (!(await message.commit())) return false;
    if (!message.isMarkedAsDeleted()) return true;
    // it was deleted in between
    message.set({ attachments: undefined, preview: undefined });
    await message.commit();
    return false;
  });
}
