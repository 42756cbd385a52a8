/**
 * Finds messages that had not reached the `MessageQueue` when the application ended, and sends them again.
 * The queue itself resumes the messages that had reached it.
 */

import partition from 'lodash/partition.js';
import sortBy from 'lodash/sortBy.js';
import { Storage } from '../../data/storage';
import { waitForNetwork } from '../../network/onions/network_status';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { commitStoredMessages, type MessageModel } from '../messages/message';
import { retrySend } from './resend';
import { StoredMessages } from '../messages/stored_messages';
import { isRecent } from './waiting_messages';

const LAST_CHECK_ITEM = 'lastCheckForBrokenOffMessages';
/** How far the first check looks back. */
const FIRST_CHECK = 30 * DURATION.DAYS;
/** Covers differences between the computer's clock and the network's time. */
const MARGIN = DURATION.DAYS;

let interrupted: string[] = [];

/**
 * Finds the interrupted messages. Marks old ones as failed and returns the ids of the others, which
 * `sendInterruptedMessages` sends. Call it once when the page starts, before unsent messages are cleaned up.
 */
export async function findBrokenOffMessages(pendingIds: ReadonlySet<string>): Promise<string[]> {
  const now = Date.now();
  const lastCheck = Storage.get(LAST_CHECK_ITEM, now - FIRST_CHECK);
  // A time in the future means that the clock was wrong then, so ignore it.
  const since = (lastCheck <= now ? lastCheck : now - FIRST_CHECK) - MARGIN;
  const unsent = await StoredMessages.getOutgoingNeitherSentNorFailed(since);
  const brokenOff = unsent.filter(
    message => !pendingIds.has(message.id) && !message.isMarkedAsDeleted() && canSendAgain(message),
  );
  // The next push of the group sends failed notices again.
  await markAsFailed(unsent.filter(isNoticeOfGroup), false);
  const [recent, old] = partition(brokenOff, isRecentMessage);
  for (const message of recent) {
    // With `signedAt` set, the message keeps its time and so its place in the conversation.
    message.set({ signedAt: message.getSignedAt() ?? message.getSentAt() });
  }
  // Don't update the screens: the conversations may not be loaded yet.
  await commitStoredMessages(recent, false);
  await markAsFailed(old, false);
  await Storage.put(LAST_CHECK_ITEM, readExpiryClock());
  if (brokenOff.length > 0)
    log.info(`the application ended while ${brokenOff.length} messages were being sent`);
  interrupted = sortBy(recent, message => message.getSentAt()).map(({ id }) => id);
  return interrupted;
}

/**
 * Waits for the network, then sends the interrupted messages. If a message is too old by then, marks it as
 * failed instead.
 */
export async function sendInterruptedMessages(): Promise<void> {
  const ids = interrupted;
  interrupted = [];
  if (ids.length === 0) return;
  await waitForNetwork();
  const messages = sortBy(await StoredMessages.getMessagesById(ids), ({ id }) => ids.indexOf(id));
  // The user may have deleted some in the meantime.
  const unsent = messages.filter(message => !message.isMarkedAsDeleted());
  const [recent, old] = partition(unsent, isRecentMessage);
  await markAsFailed(old, true);
  for (const message of recent) await retrySend(message);
}

const isRecentMessage = (message: MessageModel) => isRecent(message.getSentAt());

/**
 * Returns true for what the user has written, and for recent notices that a contact has to receive. Other
 * notices are local, or are sent by the jobs of their group.
 */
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
