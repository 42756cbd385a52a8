import { Data } from '../../data/data';
import { Storage } from '../../data/storage';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { commitStoredMessages } from '../messages/message';

const LAST_CHECK_ITEM = 'lastCheckForBrokenOffMessages';
/** As far as the first check looks back. A conversation's clock and ours may differ by the other. */
const FIRST_CHECK = 30 * DURATION.DAYS;
const MARGIN = DURATION.DAYS;

/**
 * Once, when the page starts, before messages that never left are cleaned up: what was on its way to the
 * queue when the application ended shows as failed, and can be sent again. The queue goes on with what is
 * pending there.
 */
export async function failBrokenOffMessages(pendingIds: ReadonlySet<string>): Promise<void> {
  const now = Date.now();
  const since = Storage.get(LAST_CHECK_ITEM, now - FIRST_CHECK) - MARGIN;
  const unsent = await Data.getOutgoingNeitherSentNorFailed(since);
  const brokenOff = unsent.filter(
    message =>
      !pendingIds.has(message.id) && !message.isControlMessage() && !message.isMarkedAsDeleted(),
  );
  for (const message of brokenOff) {
    message.set({ errors: 'Error - "The application ended before the message was sent"' });
  }
  if (brokenOff.length > 0) log.info(`${brokenOff.length} messages were broken off`);
  // conversations may not be loaded yet, so nothing is drawn
  await commitStoredMessages(brokenOff, false);
  await Storage.put(LAST_CHECK_ITEM, now);
}
