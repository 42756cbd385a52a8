/** Keeps details of community rooms in memory, such as the number of active users and the moderators. */
import { tell } from '../../shared/events';

export interface TolvanRoomInfoEntry {
  canWrite: boolean;
  /** The number of active users. */
  subscriberCount: number;
  /** The sorted ids of the moderators. Those of the admins are stored with the conversation. */
  moderators: string[];
  roomDescription: string;
}

const DEFAULTS: TolvanRoomInfoEntry = {
  canWrite: true,
  subscriberCount: 0,
  moderators: [],
  roomDescription: '',
};

const infos = new Map<string, TolvanRoomInfoEntry>();

/** Returns the details of a room, or default values if the server has not sent them yet. */
export function getRoomInfo(conversationId: string): Readonly<TolvanRoomInfoEntry> {
  return infos.get(conversationId) ?? DEFAULTS;
}

/** Stores changed details and sends an event. Returns false, without an event, if nothing has changed. */
export function changeRoomInfo(
  conversationId: string,
  changes: Partial<TolvanRoomInfoEntry>,
): boolean {
  const current = getRoomInfo(conversationId);
  const changed = { ...current, ...changes };
  changed.moderators = [...new Set(changed.moderators)].sort();
  if (infos.has(conversationId) && JSON.stringify(changed) === JSON.stringify(current)) {
    return false;
  }
  infos.set(conversationId, changed);
  tell('roomsChanged', [conversationId]);
  return true;
}
