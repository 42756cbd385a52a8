import { Data } from '../../data/data';
import { log } from '../../util/logger';

/**
 * Once, when the page starts, after broken-off messages were marked as failed. What should disappear but
 * never began to, and neither waits to be sent nor has failed, would stay for ever.
 */
export async function deleteUnsentDisappearing(pendingIds: ReadonlySet<string>): Promise<void> {
  const unsent = (await Data.getOutgoingWithoutExpiresAt()).filter(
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
