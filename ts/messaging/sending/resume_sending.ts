/**
 * Sends stored messages that have not reached the `MessageQueue`, because there was no network or the
 * application ended. If they are older than an hour, marks them as failed instead, since the user may have
 * forgotten them.
 */
import partition from 'lodash/partition.js';
import sortBy from 'lodash/sortBy.js';
import { Storage } from '../../data/storage';
import { waitForNetwork } from '../../network/onions/network_status';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { type ClockReading, NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { retry } from '../../util/retry';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { sendStoredReactions } from '../reactions/send_reaction';
import { changeSentAt } from './change_sent_at';
import { isRecent, LONGEST_WAIT } from './queue/sending_rules';
import { sendAgain } from './resend';
import { markAsFailed, markAsInterrupted, saveFailure } from './save_result';

const LAST_CHECK_ITEM = 'lastCheckForBrokenOffMessages';
/** The first check for interrupted messages ignores those that are older than this. */
const FIRST_CHECK = 30 * DURATION.DAYS;
/**
 * Each check looks for messages that were interrupted since the last check, and also in the day before it,
 * because the computer's clock may differ from the network's time.
 */
const MARGIN = DURATION.DAYS;

/**
 * The ids of the messages that wait for the network, each with the state of the clock when the wait began. If
 * the clock was wrong, this is needed to correct the message's time. Undefined if the application has
 * restarted since.
 */
const waiting = new Map<string, ClockReading | undefined>();
/**
 * Messages that have failed because the network was gone for too long: their ids and clock states, as in
 * `waiting`.
 */
const failed = new Map<string, ClockReading>();
let interrupted: string[] = [];

listen('messageWaits', id => void sendWhenOnline([id], NetworkTime.readClock()));

listen('sentWithReactions', id => {
  sendStoredReactions(id).catch(error => log.warn('sending stored reactions failed:', error));
});

/**
 * Finds messages whose sending was interrupted when the application ended. Marks old ones as failed, and
 * returns the ids of the others. Call it once when the page starts, before unsent messages are cleaned up.
 */
export async function findInterruptedMessages(pendingIds: ReadonlySet<string>): Promise<string[]> {
  const now = Date.now();
  const lastCheck = Storage.get(LAST_CHECK_ITEM, now - FIRST_CHECK);
  // A time in the future means that the clock was wrong then, so ignore it.
  const since = (lastCheck <= now ? lastCheck : now - FIRST_CHECK) - MARGIN;
  const unsent = await StoredMessages.getOutgoingNeitherSentNorFailed(since);
  const found = unsent.filter(
    message => !pendingIds.has(message.id) && !message.isMarkedAsDeleted() && canSendAgain(message),
  );
  const [recent, old] = partition(found, isRecentMessage);
  // Mark notices of groups as failed, too, because failed notices are sent again with the next upload of the
  // group's configuration.
  await markAsInterrupted([...old, ...unsent.filter(isNoticeOfGroup)]);
  await Storage.put(LAST_CHECK_ITEM, readExpiryClock());
  if (found.length > 0)
    log.info(`the application ended while ${found.length} messages were being sent`);
  interrupted = sortBy(recent, message => message.getSentAt()).map(({ id }) => id);
  return interrupted;
}

/** Sends the interrupted messages when there is a network. */
export async function sendInterruptedMessages(): Promise<void> {
  const ids = interrupted;
  interrupted = [];
  await sendWhenOnline(ids);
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

async function sendWhenOnline(ids: string[], clock?: ClockReading): Promise<void> {
  const isFirst = waiting.size === 0;
  for (const id of ids) {
    waiting.set(id, clock);
    setTimeout(() => giveUp(id), LONGEST_WAIT);
  }
  if (!isFirst || ids.length === 0) return;
  await waitForNetwork();
  await sendWaiting();
}

async function sendWaiting(): Promise<void> {
  // If the application has started without a network, the messages have the time of the computer's clock. The
  // network's time is needed to correct it.
  if (!NetworkTime.isKnown()) await askForNetworkTime();
  await dateFailedMessages().catch(error => {
    log.warn('correcting the times of failed messages failed:', error);
  });
  const clocks = new Map(waiting);
  waiting.clear();
  const load = () => StoredMessages.getMessagesById([...clocks.keys()]);
  const messages = await retry(load, {
    name: 'loading messages that waited for the network',
    retries: 9,
    minTimeout: DURATION.SECONDS,
  });
  // Send them in the order in which they were written. In `waiting`, a message comes after newer ones if the
  // network broke off while it was being sent.
  for (const message of sortBy(messages, one => one.getSentAt())) {
    try {
      await sendIfRecent(message, clocks.get(message.id));
    } catch (error) {
      // Go on after an error, for example if the database is locked. Otherwise the other messages would wait
      // until the next start.
      log.warn(`${message.idForLogging()} could not be sent after its wait:`, error);
      await saveFailure(message, error).catch(() => {});
    }
  }
}

/**
 * Corrects the times of failed messages if the clock was wrong. Otherwise such a message could be far up in its
 * chat, where the user would not see that it has failed.
 */
async function dateFailedMessages(): Promise<void> {
  const clocks = new Map(failed);
  failed.clear();
  for (const message of await StoredMessages.getMessagesById([...clocks.keys()])) {
    if (!message.hasErrors()) continue;
    changeSentAt(message, findTimeOfWriting(message, clocks.get(message.id)));
    await message.commit();
    await message.getConversation()?.commit();
  }
}

function findTimeOfWriting(message: MessageModel, clock: ClockReading | undefined): number {
  return (message.getSentAt() ?? 0) - (clock ? NetworkTime.getErrorOf(clock) : 0);
}

async function sendIfRecent(message: MessageModel, clock: ClockReading | undefined): Promise<void> {
  if (!isStillToBeSent(message)) return;
  const writtenAt = findTimeOfWriting(message, clock);
  if (!isRecent(writtenAt)) {
    changeSentAt(message, writtenAt);
    await markAsFailed(message, new Error('The network was gone for too long'));
    return;
  }
  await sendAgain(message);
}

async function giveUp(id: string): Promise<void> {
  const clock = waiting.get(id);
  if (!waiting.delete(id)) return;
  if (clock) failed.set(id, clock);
  const message = await StoredMessages.getMessageById(id);
  if (message && isStillToBeSent(message)) {
    await markAsFailed(message, new Error('The network was gone for too long'));
  }
}

/** Returns false if the message was sent, has failed, or was deleted by the user in the meantime. */
function isStillToBeSent(message: MessageModel): boolean {
  return message.isBeingSent() && !message.isMarkedAsDeleted();
}
