/**
 * Stores up to which date the user has cleared a conversation. The network still has the cleared messages,
 * and may return them, for example if the user joins a group again. They are then dropped.
 */
import pickBy from 'lodash/pickBy.js';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { DURATION } from '../../util/constants';
import { readExpiryClock } from '../disappearing/expiry_clock';

/**
 * The date up to which a conversation was cleared is stored for this long. The network keeps no message for
 * longer.
 */
const KEPT_FOR = 30 * DURATION.DAYS;

/** The dates up to which a conversation was cleared, in milliseconds: for messages of others and for ours. */
interface Cleared {
  ofOthers: number;
  ours: number;
}
const NOTHING: Cleared = { ofOthers: 0, ours: 0 };

const readAll = () => Storage.get<Record<string, Cleared>>(SettingsKey.clearedConversations, {});

/** Returns the dates of the newest cleared messages, or zeros if the conversation was never cleared. */
export const getCleared = (conversationId: string): Cleared => readAll()[conversationId] ?? NOTHING;

/**
 * Saves up to which date a conversation is cleared. Call it before the messages are deleted. Uses the date of
 * the newest message here, not the current time: later messages may not have been fetched yet, and must still
 * appear.
 */
export async function noteClearing(conversationId: string): Promise<void> {
  // Our newest message may be newer than messages of others that have not been fetched yet.
  const [newestOfOthers, newestOfOurs] = await Promise.all(
    ['incoming', 'outgoing'].map(type => Data.getNewestMessageTimeByType(conversationId, type)),
  );
  const now = readExpiryClock();
  const before = getCleared(conversationId);
  const cleared: Cleared = {
    ofOthers: Math.max(before.ofOthers, Math.min(newestOfOthers, now)),
    ours: Math.max(before.ours, Math.min(newestOfOurs, now)),
  };
  const recent = pickBy(
    { ...readAll(), [conversationId]: cleared },
    ({ ofOthers, ours }) => Math.max(ofOthers, ours) > now - KEPT_FOR,
  );
  await Storage.put(SettingsKey.clearedConversations, recent);
}
