/**
 * Recognises deleted messages that arrive again, by the hashes of their contents. Author and date are not
 * enough: the author may have sent another message in the same millisecond. The hashes are only kept in
 * memory, so that nothing of a deleted message is left on the disk.
 */
import { getSodiumRenderer } from '../../../identity';
import { describeContent } from '../describe_content';
import type { MessageModel } from '../message';

/** The hash of each deleted content, by the id of its message. */
const hashes = new Map<string, string>();

/** Stores a hash of the message's content, to recognise copies. Call it before the content is deleted. */
export async function noteDeletedContent(message: MessageModel): Promise<void> {
  if (message.isMarkedAsDeleted()) return;
  hashes.set(message.id, await hash(describeContent(message.attributes)));
}

/**
 * Returns true if a message with this content may be a copy of the deleted message. This is always true if
 * the application has restarted since the deletion. `content` is a result of `describeContent`.
 */
export async function mayBeCopyOfDeleted(deletedId: string, content: string): Promise<boolean> {
  const known = hashes.get(deletedId);
  return known === undefined || known === (await hash(content));
}

async function hash(text: string): Promise<string> {
  return (await getSodiumRenderer()).crypto_generichash(16, text, null, 'hex');
}
