/** Stores messages that have arrived together. If one of them fails, the others are still stored. */
import difference from 'lodash/difference.js';
import intersection from 'lodash/intersection.js';
import partition from 'lodash/partition.js';
import { log } from '../../../util/logger';
import { queueAttachmentDownloads } from '../../attachments/download_queue';
import type { ConversationModel } from '../../conversations/conversation';
import { notify } from '../../conversations/notify';
import { markReadElsewhere } from '../../conversations/read_state';
import { commitNewMessages, type MessageModel } from '../../messages/message';
import {
  pushIfQuotedBefore,
  pushQuotedMessageToStoreIfNeeded,
} from '../../messages/push_quoted_message';
import { Reactions } from '../../reactions/reactions';
import { getEarlyChanges } from '../early_changes';
import { ReadReceipts } from '../read_receipts';
import { announceNewRequest, handleMessageFromPendingMember } from './acceptance';
import { type Arrival, getReplayedPlaceholder } from './arrival';
import { dropDuplicates } from './duplicates';
import { receiveReaction } from './reaction';
import { handleRegularMessage } from './regular_message';
import { isForgedTimerChange, startTimerOnArrival, storeTimerChange } from './timers';
import { noteSettled } from './unstored';

export async function handleMessageJob(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<void> {
  log.info(`Starting handleMessageJob for ${arrivals.length} messages in ${convo.idForLogging()}`);
  const [reactions, messages] = partition(
    arrivals,
    ({ message }) => message.reaction && !convo.isOpenGroupV2(),
  );
  const fresh = (await dropDuplicates(convo, messages)).filter(
    arrival => !isForgedTimerChange(convo, arrival),
  );
  const [timerChanges, texts] = partition(fresh, ({ model }) => model.isExpirationTimerUpdate());
  const filled = await runEach(texts, async arrival => {
    startTimerOnArrival(convo, arrival);
    await handleRegularMessage(convo, arrival);
  });
  const stored = [
    ...(await storeTexts(filled)),
    ...(await runEach(timerChanges, arrival => storeTimerChange(convo, arrival))),
  ];
  settle(difference(messages, difference(fresh, stored)));
  await markReadByOurOtherDevices(convo, stored);
  // Handle the stored messages in the order of arrival, since the notification shows the last one.
  await runEach(intersection(fresh, stored), arrival => followStoring(convo, arrival));
  await announceNewRequest(
    convo,
    stored.map(({ model }) => model),
  );
  // Handle reactions last, since they may belong to messages that have just been stored.
  settle(await runEach(reactions, arrival => receiveReaction(convo, arrival)));
}

function settle(arrivals: Arrival[]): void {
  for (const { envelope } of arrivals) noteSettled(envelope);
}

/** Runs `work` for each message, and logs errors. Returns the messages for which it has succeeded. */
async function runEach(
  arrivals: Arrival[],
  work: (arrival: Arrival) => Promise<unknown>,
): Promise<Arrival[]> {
  const done: Arrival[] = [];
  for (const arrival of arrivals) {
    try {
      await work(arrival);
      done.push(arrival);
    } catch (error) {
      log.error('handleMessageJob', arrival.model.idForLogging(), 'error:', error);
    }
  }
  return done;
}

async function storeTexts(arrivals: Arrival[]): Promise<Arrival[]> {
  if (arrivals.length === 0) return [];
  try {
    await commitNewMessages(arrivals.map(({ model }) => model));
    return arrivals;
  } catch (error) {
    log.warn(
      'handleMessageJob: storing all messages at once failed, now trying one by one:',
      error,
    );
    return runEach(arrivals, ({ model }) => model.commit());
  }
}

/** If we have written in this chat on another device, marks all earlier messages as read. */
async function markReadByOurOtherDevices(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<void> {
  const newestDate = Math.max(
    0,
    ...arrivals.map(({ model }) =>
      model.isOutgoing() ? (model.get('serverTimestamp') ?? model.getSentAt() ?? 0) : 0,
    ),
  );
  if (newestDate === 0) return;
  await markReadElsewhere(convo, newestDate).catch(error => {
    log.error(`failed to mark messages of ${convo.idForLogging()} as read:`, error);
  });
}

async function followStoring(convo: ConversationModel, arrival: Arrival): Promise<void> {
  const { model, message, envelope } = arrival;
  // Pass the quoted message to the screens: it may have been stored only now, together with this reply.
  if (message.quote) await pushQuotedMessageToStoreIfNeeded(message.quote);
  pushIfQuotedBefore(model);
  queueAttachmentDownloads(model, convo).catch(error => {
    log.warn(`failed to queue the downloads of ${model.idForLogging()}:`, error);
  });
  await handleMessageFromPendingMember(convo, model, envelope.getAuthor());
  if (model.isUnread() && !getReplayedPlaceholder(arrival)) await notify(convo, model);
  await applyEarlyChanges(model);
}

/** Applies reactions and read receipts that have arrived before this message. */
async function applyEarlyChanges(message: MessageModel): Promise<void> {
  for (const { sender, reactionChange } of getEarlyChanges(message)) {
    if (reactionChange) await Reactions.handleMessageReaction(reactionChange);
    else {
      const timestamps = [message.getSentAt() ?? 0];
      await ReadReceipts.onReadReceipt({ source: sender, timestamps });
    }
  }
}
