/** Deletes disappearing messages when they expire. A single timer waits for the next one. */
import throttle from 'lodash/throttle.js';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { initWallClockListener } from '../../util/wall_clock_listener';
import { StoredMessages } from '../messages/stored_messages';
import { destroyMessagesAndUpdateRedux } from './destroy_messages';
import { setCountdownsRight } from './early_countdowns';
import { followNetworkTime, readExpiryClock } from './expiry_clock';

/** The longest delay of a timer in the browser. With a longer one it would fire at once. */
const LONGEST_DELAY = 2 ** 31 - 1;
/** The pause after a failed deletion. */
const RETRY_PAUSE = 10 * DURATION.SECONDS;

let timer: ReturnType<typeof setTimeout> | undefined;
let isStarted = false;
/** If deleting messages has failed, it is tried again at this time, a value of `performance.now()`. */
let pausedUntil = 0;

/**
 * Finds out when the next message expires, and sets the timer. Call it after messages were saved or the clock
 * has jumped.
 */
export const updateExpiringMessagesCheck = throttle(() => {
  checkExpiringMessages();
}, DURATION.SECONDS);

/** Starts deleting expired messages. Call it once, when the page starts. */
export function initExpiringMessageListener(): void {
  if (isStarted) throw new Error('expiring messages listener is already init');
  isStarted = true;
  checkExpiringMessages();
  initWallClockListener(updateExpiringMessagesCheck);
  followNetworkTime(updateExpiringMessagesCheck);
}

/** Deletes all messages that have expired. Never rejects. */
export async function destroyExpiredMessages(): Promise<void> {
  let areGone = false;
  try {
    await setCountdownsRight();
    const messages = await StoredMessages.getExpiredMessages(readExpiryClock());
    for (const message of messages) {
      log.info('Message expired', { sentAt: message.getSentAt(), hash: message.getMessageHash() });
    }
    areGone = await destroyMessagesAndUpdateRedux(
      messages.map(message => ({
        conversationKey: message.getConversationId(),
        messageId: message.id,
      })),
    );
  } catch (error) {
    log.error('destroyExpiredMessages: Error deleting expired messages', error);
  }
  pausedUntil = areGone ? 0 : performance.now() + RETRY_PAUSE;
  checkExpiringMessages();
}

function checkExpiringMessages(): void {
  armTimer().catch(error => log.error('finding the next message to expire failed:', error));
}

/**
 * Sets the timer for the next message to expire. If there is none, an earlier timer stays set and will find
 * nothing to delete.
 */
async function armTimer(): Promise<void> {
  const [next] = await StoredMessages.getNextExpiringMessage();
  const expiresAt = next?.getExpiresAt();
  if (typeof expiresAt !== 'number') return;
  const pause = Math.max(pausedUntil - performance.now(), 0);
  const delay = Math.min(Math.max(expiresAt - readExpiryClock(), pause), LONGEST_DELAY);
  log.debug(`message with hash: ${next.getMessageHash()} expires in ${delay}ms`);
  clearTimeout(timer);
  timer = setTimeout(destroyExpiredMessages, delay);
}
