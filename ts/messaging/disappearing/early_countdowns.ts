/**
 * Message timers that were started while the network's time was unknown. They are corrected once it is known.
 */
import uniq from 'lodash/uniq.js';
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { commitStoredMessages } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { setStartOfCountdown } from './countdowns';

const IDS_ITEM = 'countdownsToSetRight';

/**
 * When each message was read, as returned by `performance.now()`. Only contains messages that were read since
 * the application started.
 */
const readAt = new Map<string, number>();

export async function noteEarlyCountdowns(messageIds: string[]): Promise<void> {
  for (const id of messageIds) readAt.set(id, performance.now());
  await Storage.put(IDS_ITEM, uniq([...readIds(), ...messageIds]));
}

/**
 * Corrects the timers that were started while the network's time was unknown. Call it before deleting expired
 * messages.
 */
export async function setCountdownsRight(): Promise<void> {
  const ids = readIds();
  if (ids.length === 0 || !NetworkTime.isKnown()) return;
  const [now, at] = [NetworkTime.now(), performance.now()];
  const messages = (await StoredMessages.getMessagesById(ids)).filter(message =>
    message.getExpirationStartTimestamp(),
  );
  for (const message of messages) {
    // Timers from before the last start begin again now, because nobody knows how long ago they were started.
    setStartOfCountdown(message, Math.floor(now - (at - (readAt.get(message.id) ?? at))));
  }
  await commitStoredMessages(messages);
  for (const id of ids) readAt.delete(id);
  await Storage.put(
    IDS_ITEM,
    readIds().filter(id => !ids.includes(id)),
  );
}

const readIds = () => Storage.get<string[]>(IDS_ITEM, []);
