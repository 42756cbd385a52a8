/**
 * Stores up to which date the user has cleared a group or a chat with a member of a community. The messages
 * are still in the network, and are fetched again after a promotion or after joining again.
 */
import pickBy from 'lodash/pickBy.js';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { DURATION } from '../../util/constants';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';

/** Older entries are dropped, since the network keeps no message for longer. */
const KEPT_FOR = 30 * DURATION.DAYS;

/** How many messages are searched for the newest one of others and the newest one of ours. */
const LOOKED_THROUGH = 100;

/** The dates of the newest cleared messages, in milliseconds. */
interface Cleared {
  ofOthers: number;
  ours: number;
}
const NOTHING: Cleared = { ofOthers: 0, ours: 0 };

const readAll = () => Storage.get<Record<string, Cleared>>(SettingsKey.clearedConversations, {});

/** Returns the dates of the newest cleared messages, or zeros if the conversation was never cleared. */
export const getCleared = (conversationId: string): Cleared => readAll()[conversationId] ?? NOTHING;

/**
 * Saves up to which date a conversation is cleared. Call it before the messages are deleted. It saves the
 * date of the newest message, not the current time, since messages that have not been fetched yet must still
 * appear. For the same reason, our messages and those of others have separate dates: ours may be newer than
 * messages of others that have not been fetched yet.
 */
export async function noteClearing(conversationId: string): Promise<void> {
  const what = { conversationId, limit: LOOKED_THROUGH, skipTimerInit: true };
  const newest = await StoredMessages.getLastMessagesByConversation(what);
  const now = readExpiryClock();
  const readTime = (message?: MessageModel) =>
    Math.min(message?.get('serverTimestamp') ?? message?.getSentAt() ?? 0, now);
  const before = getCleared(conversationId);
  const cleared: Cleared = {
    ofOthers: Math.max(before.ofOthers, readTime(newest.find(message => message.isIncoming()))),
    ours: Math.max(before.ours, readTime(newest.find(message => message.isOutgoing()))),
  };
  const recent = pickBy(
    { ...readAll(), [conversationId]: cleared },
    ({ ofOthers, ours }) => Math.max(ofOthers, ours) > now - KEPT_FOR,
  );
  await Storage.put(SettingsKey.clearedConversations, recent);
}
