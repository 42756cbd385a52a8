/**
 * Hashes of the content of deleted messages. With them we recognise a deleted message that arrives again, and
 * don't store it. Its author and date are not enough for that, since the author may have sent another message
 * in the same millisecond. The hashes are only kept in memory, so that nothing of a deleted message is left
 * on the disk.
 */
import { getSodiumRenderer } from '../../../identity';
import { describeContent } from '../describe_content';
import type { MessageModel } from '../message';

/** The keys are the ids of the messages. */
const hashes = new Map<string, string>();

/** Stores a hash of the message's content. Call it before the content is deleted. */
export async function noteDeletedContent(message: MessageModel): Promise<void> {
  if (message.isMarkedAsDeleted()) return;
  hashes.set(message.id, await hash(describeContent(message.attributes)));
}

/**
 * Returns true if a message with this content may be a copy of the deleted message. `content` is a result of
 * `describeContent`. Always returns true for messages that were deleted before the application started.
 */
export async function mayBeCopyOfDeleted(deletedId: string, content: string): Promise<boolean> {
  const known = hashes.get(deletedId);
  return known === undefined || known === (await hash(content));
}

async function hash(text: string): Promise<string> {
  return (await getSodiumRenderer()).crypto_generichash(16, text, null, 'hex');
}
