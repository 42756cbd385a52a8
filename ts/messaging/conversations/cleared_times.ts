/**
 * Which messages the user has cleared from groups, and deleted with chats with members of communities. They stay
 * on the network, and are fetched again after a promotion or after joining again.
 */
import pickBy from 'lodash/pickBy.js';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { DURATION } from '../../util/constants';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';

/** The network keeps no message for longer. */
const KEPT_FOR = 30 * DURATION.DAYS;

/** Among so many, the newest message of others and our own newest one are looked for. */
const LOOKED_THROUGH = 100;

/** The time of the newest cleared message, in milliseconds. */
interface Cleared {
  ofOthers: number;
  ours: number;
}
const NOTHING: Cleared = { ofOthers: 0, ours: 0 };

const readAll = () => Storage.get<Record<string, Cleared>>(SettingsKey.clearedConversations, {});

/** Returns zeros if nothing was cleared. */
export const getCleared = (conversationId: string): Cleared => readAll()[conversationId] ?? NOTHING;

/**
 * Call it while the messages are still there. Messages that have not been fetched yet must still appear, so the time
 * of clearing says nothing. Nor does a message of our own say how far those of others were fetched.
 */
export async function noteClearing(conversationId: string): Promise<void> {
  const what = { conversationId, limit: LOOKED_THROUGH, skipTimerInit: true };
  const newest = await Data.getLastMessagesByConversation(what);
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
