/**
 * Messages that wait for the network. They show as "sending", and are sent in order when the network is back.
 * After an hour they are marked as failed and only "Resend" sends them, since the user may have forgotten
 * them.
 */
import sortBy from 'lodash/sortBy.js';
import { isNetworkOnline, waitForNetwork } from '../../network/onions/network_status';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { type ClockReading, NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import type { ConversationModel } from '../conversations/conversation';
import { updateLastMessage } from '../conversations/last_message';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';

const LONGEST_WAIT = DURATION.HOURS;

/** For each message id, a clock reading. It serves to correct the message's time before sending it again. */
const waiting = new Map<string, ClockReading>();
let sendAgain: ((convo: ConversationModel, message: MessageModel) => void) | undefined;

/** Injects the function that sends a message again. Importing it would be circular. */
export function setWayToSendAgain(send: typeof sendAgain): void {
  sendAgain = send;
}

export function isRecent(sentAt: number | undefined): boolean {
  return Math.abs(NetworkTime.now() - (sentAt ?? 0)) < LONGEST_WAIT;
}

/** Marks a message that could not be sent as failed, unless it can wait for the network. */
export async function failOrWait(message: MessageModel, error: Error): Promise<void> {
  const canWait =
    !isNetworkOnline() && !message.isControlMessage() && isRecent(message.getSentAt());
  if (!canWait) {
    await message.saveErrors(error);
    return;
  }
  message.set({ sent: false, errors: undefined });
  if (!(await message.commit())) return;
  log.info(`${message.idForLogging()} waits for the network`);
  if (waiting.size === 0) void waitForNetwork().then(sendWaiting);
  waiting.set(message.id, NetworkTime.readClock());
  setTimeout(() => giveUp(message.id, error), LONGEST_WAIT);
}

async function sendWaiting(): Promise<void> {
  // If the application has started without a network, the messages are dated by our own clock.
  if (!NetworkTime.isKnown()) await askForNetworkTime();
  const clocks = new Map(waiting);
  waiting.clear();
  const messages = await StoredMessages.getMessagesById([...clocks.keys()]);
  // Sort them by time: a message that was being sent when the network broke off has failed after later ones.
  for (const message of sortBy(messages, one => one.getSentAt())) {
    const clock = clocks.get(message.id);
    const convo = message.getConversation();
    if (!clock || !convo || !isStillToBeSent(message)) continue;
    const writtenAt = (message.getSentAt() ?? 0) - NetworkTime.getErrorOf(clock);
    if (!isRecent(writtenAt)) {
      await markAsFailed(message, new Error('The network was gone for too long'));
      continue;
    }
    // With `signedAt` set, the message keeps its time and so its place in the conversation.
    message.set({ signedAt: message.getSignedAt() ?? writtenAt });
    sendAgain?.(convo, message);
  }
}

async function giveUp(id: string, error: Error): Promise<void> {
  if (!waiting.delete(id)) return;
  const message = await StoredMessages.getMessageById(id);
  if (message && isStillToBeSent(message)) await markAsFailed(message, error);
}

async function markAsFailed(message: MessageModel, error: Error): Promise<void> {
  await message.saveErrors(error);
  const convo = message.getConversation();
  if (convo) updateLastMessage(convo);
}

/** Returns false if the message was sent, has failed, or was deleted by the user in the meantime. */
function isStillToBeSent(message: MessageModel): boolean {
  return !message.get('sent') && !message.hasErrors() && !message.isMarkedAsDeleted();
}
