import { Data } from '../../data/data';
import { log } from '../../util/logger';
import { StoredMessages } from '../messages/stored_messages';

/**
 * Deletes disappearing messages of ours that were never sent, since they would never expire. Keeps failed
 * ones, and those in `pendingIds`, which are still being sent. Call it once when the page starts, after
 * interrupted messages were marked as failed.
 */
export async function deleteUnsentDisappearing(pendingIds: ReadonlySet<string>): Promise<void> {
  const unsent = (await StoredMessages.getOutgoingWithoutExpiresAt()).filter(
    message =>
      !pendingIds.has(message.id) &&
      !message.get('errors')?.length &&
      !message.get('sent') &&
      !message.getExpirationStartTimestamp(),
  );
  for (const message of unsent) {
    log.info('Cleanup: Deleting unsent message', message.getSentAt());
  }
  if (unsent.length > 0) await Data.removeMessagesByIds(unsent.map(({ id }) => id));
}
