/** Messages that had not reached the queue when the application ended. The queue goes on with what is pending there. */

import partition from 'lodash/partition.js';
import sortBy from 'lodash/sortBy.js';
import { Data } from '../../data/data';
import { Storage } from '../../data/storage';
import { waitForNetwork } from '../../network/onions/network_status';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { commitStoredMessages, type MessageModel } from '../messages/message';
import { retrySend } from '../messages/resend';
import { isRecent } from './waiting_messages';

const LAST_CHECK_ITEM = 'lastCheckForBrokenOffMessages';
/** As far as the first check looks back. A conversation's clock and ours may differ by the other. */
const FIRST_CHECK = 30 * DURATION.DAYS;
const MARGIN = DURATION.DAYS;

let interrupted: string[] = [];

/**
 * Once, when the page starts, before messages that never left are cleaned up. Marks old messages as failed and
 * returns the ids of the others, which `sendInterruptedMessages` sends.
 */
export async function findBrokenOffMessages(pendingIds: ReadonlySet<string>): Promise<string[]> {
  const now = Date.now();
  const lastCheck = Storage.get(LAST_CHECK_ITEM, now - FIRST_CHECK);
  // unless the clock was ahead then
  const since = (lastCheck <= now ? lastCheck : now - FIRST_CHECK) - MARGIN;
  const unsent = await Data.getOutgoingNeitherSentNorFailed(since);
  const brokenOff = unsent.filter(
    message => !pendingIds.has(message.id) && !message.isMarkedAsDeleted() && canSendAgain(message),
  );
  // the group's next push sends again those that have failed
  await markAsFailed(unsent.filter(isNoticeOfGroup), false);
  const [recent, old] = partition(brokenOff, isRecentMessage);
  for (const message of recent) {
    // so that it keeps its place among the others
    message.set({ signedAt: message.getSignedAt() ?? message.getSentAt() });
  }
  // conversations may not be loaded yet, so nothing is drawn
  await commitStoredMessages(recent, false);
  await markAsFailed(old, false);
  await Storage.put(LAST_CHECK_ITEM, readExpiryClock());
  if (brokenOff.length > 0) log.info(`${brokenOff.length} messages were broken off`);
  interrupted = sortBy(recent, message => message.getSentAt()).map(({ id }) => id);
  return interrupted;
}

/** As soon as there is a network, if that is soon enough. */
export async function sendInterruptedMessages(): Promise<void> {
  const ids = interrupted;
  interrupted = [];
  if (ids.length === 0) return;
  await waitForNetwork();
  const messages = sortBy(await Data.getMessagesById(ids), ({ id }) => ids.indexOf(id));
  // the user may have deleted some meanwhile
  const unsent = messages.filter(message => !message.isMarkedAsDeleted());
  const [recent, old] = partition(unsent, isRecentMessage);
  await markAsFailed(old, true);
  for (const message of recent) await retrySend(message);
}

const isRecentMessage = (message: MessageModel) => isRecent(message.getSentAt());

/** Other notices tell what has happened here, or belong to the jobs of their group. */
function canSendAgain(message: MessageModel): boolean {
  const isPrivateNotice = message.isExpirationTimerUpdate() || message.isMessageRequestResponse();
  if (isPrivateNotice)
    return PubKey.is05Pubkey(message.getConversationId()) && isRecentMessage(message);
  return !message.isControlMessage();
}

function isNoticeOfGroup(message: MessageModel): boolean {
  const isChange = Boolean(message.get('group_update')) || message.isExpirationTimerUpdate();
  return isChange && PubKey.is03Pubkey(message.getConversationId());
}

async function markAsFailed(messages: MessageModel[], isDrawn: boolean): Promise<void> {
  for (const message of messages) {
    message.set({ errors: 'Error - "The application ended before the message was sent"' });
  }
  await commitStoredMessages(messages, isDrawn);
}
