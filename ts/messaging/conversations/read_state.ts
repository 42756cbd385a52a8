/** Marks messages as read, here and on our other devices, and sends read receipts. */

import chunk from 'lodash/chunk.js';
import debounce from 'lodash/debounce.js';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { uuidV4 } from '../../util/uuid';
import { noteEarlyCountdowns } from '../disappearing/early_countdowns';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from '../jobs/message_expiry';
import { markMessageReadNoCommit } from '../messages/mark_read';
import { commitStoredMessages, type MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { Notifications } from '../notifications/notifications';
import { ReadReceiptMessage } from '../sending/content/control_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import type { ConversationModel } from './conversation';
import { perConversation } from './per_conversation';
import { flushUIRefresh } from './ui_refresh';

/**
 * How many messages are saved in one step. A community may have thousands of unread messages, and the main
 * process can do nothing else while it saves them.
 */
const AT_ONCE = 100;

/** How many messages a read receipt can list. Nodes refuse receipts with more than about 9000. */
const MOST_PER_RECEIPT = 5000;

/**
 * For each conversation, the date up to which messages will be marked as read. Later calls with an older date
 * don't change it.
 */
const newestDates = new WeakMap<ConversationModel, number>();

const markSoon = perConversation(
  convo => {
    const newestUnreadDate = newestDates.get(convo) ?? 0;
    newestDates.delete(convo);
    return markConversationReadBouncy(convo, newestUnreadDate);
  },
  run => debounce(run, DURATION.SECONDS, { leading: true }),
);

/**
 * Marks all messages up to this date as read. Calls that follow shortly after each other are combined. Call
 * it for each unread message that becomes visible.
 */
export function markConversationRead(
  convo: ConversationModel,
  { newestUnreadDate }: { newestUnreadDate: number },
): void {
  newestDates.set(convo, Math.max(newestUnreadDate, newestDates.get(convo) ?? 0));
  markSoon(convo);
}

/**
 * Marks messages as read that were read on another device of ours. Sends no read receipts, since that device
 * does.
 */
export function markReadElsewhere(
  convo: ConversationModel,
  newestUnreadDate: number,
): Promise<void> {
  return markConversationReadBouncy(convo, newestUnreadDate, true);
}

export async function markAllAsRead(convo: ConversationModel): Promise<void> {
  const everything = Number.MAX_SAFE_INTEGER;
  // Look for unread disappearing messages instead of checking our own timer: those from the other side may
  // disappear even if our timer is off.
  const isDisappearing =
    !convo.isOpenGroupV2() &&
    (await StoredMessages.getUnreadDisappearingByConversation(convo.id, everything)).length > 0;
  if (isDisappearing) {
    await markConversationReadBouncy(convo, everything);
  } else {
    const sentTimes = await Data.markAllAsReadByConversationNoExpiration(
      convo.id,
      !convo.isOpenGroupV2(),
    );
    await sendReadReceiptsIfNeeded(convo, sentTimes);
    Notifications.clearByConversationID(convo.id);
    tell('conversationRead', convo.id);
  }
  await convo.markAsUnread(false, false);
  await convo.commit();
}

async function markConversationReadBouncy(
  convo: ConversationModel,
  newestUnreadDate: number,
  isReadElsewhere = false,
): Promise<void> {
  const isTimeKnown = NetworkTime.isKnown();
  const readAt = readExpiryClock();
  const unread = await StoredMessages.getUnreadByConversation(convo.id, newestUnreadDate);
  const messages = isReadElsewhere
    ? unread.filter(message => (message.get('arrivedLateAt') ?? 0) <= newestUnreadDate)
    : unread;
  const ids = messages.map(({ id }) => id);
  // Somebody who has just read new messages on another device has seen the reactions there, too.
  const seenUntil = isReadElsewhere && messages.length > 0 ? Infinity : newestUnreadDate;
  Notifications.clearRead(convo.id, ids, seenUntil);
  if (messages.length === 0) return;
  const disappearing = messages.filter(message => markMessageReadNoCommit(message, readAt));
  for (const some of chunk(messages, AT_ONCE)) await commitStoredMessages(some);
  // If the messages were read on another device, that device has already removed the "unread" mark.
  if (!isReadElsewhere) await convo.markAsUnread(false, false);
  await convo.commit();
  // Otherwise the list of chats would show the open chat as unread for half a second.
  flushUIRefresh();
  if (disappearing.length > 0) {
    const ids = disappearing.map(({ id }) => id);
    if (!isTimeKnown) await noteEarlyCountdowns(ids);
    const job = isReadElsewhere ? FetchMsgExpirySwarm : UpdateMsgExpirySwarm;
    await job.queueNewJobIfNeeded(ids);
  }
  if (!isReadElsewhere) await sendReadReceiptsIfNeeded(convo, getSentTimesOfOthers(messages));
}

function getSentTimesOfOthers(messages: MessageModel[]): number[] {
  return messages.flatMap(message => {
    const source = message.get('source');
    const sentAt = message.getSentAt() ?? message.get('serverTimestamp');
    return source && !UserUtils.isUsFromCache(source) && Number.isFinite(sentAt)
      ? [sentAt as number]
      : [];
  });
}

async function sendReadReceiptsIfNeeded(
  convo: ConversationModel,
  timestamps: number[],
): Promise<void> {
  const shouldTell =
    convo.isPrivate() &&
    timestamps.length > 0 &&
    Storage.getBoolOr(SettingsKey.settingsReadReceipt, false) &&
    convo.isApproved() &&
    !convo.isBlocked();
  if (!shouldTell) return;
  for (const times of chunk([...new Set(timestamps)], MOST_PER_RECEIPT)) {
    const receipt = new ReadReceiptMessage({
      createAtNetworkTimestamp: NetworkTime.now(),
      dbMessageIdentifier: uuidV4(),
      timestamps: times,
    });
    await MessageQueue.use().sendToPubKey(PubKey.cast(convo.id), receipt, SnodeNamespaces.Default);
  }
}
