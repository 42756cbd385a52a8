/**
 * When the user has cleared groups and deleted chats with members of communities. Their messages stay on
 * the network, and are fetched again after a promotion or after joining again.
 */
import pickBy from 'lodash/pickBy.js';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';

/** The network keeps no message for longer. */
const KEPT_FOR = 30 * DURATION.DAYS;

type Times = Record<string, number>;
const readTimes = () => Storage.get<Times>(SettingsKey.clearedConversations, {});

/** In milliseconds of the network's time; 0 for never. */
export const getClearedAt = (conversationId: string): number => readTimes()[conversationId] ?? 0;

export async function noteClearing(conversationId: string): Promise<void> {
  const now = NetworkTime.now();
  const recent = pickBy(readTimes(), time => time > now - KEPT_FOR);
  await Storage.put(SettingsKey.clearedConversations, { ...recent, [conversationId]: now });
}
