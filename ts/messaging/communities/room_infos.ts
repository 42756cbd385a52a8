/** What community servers last told about our rooms, beside what their conversations keep. */
import { tell } from '../../shared/news';

export interface TolvanRoomInfoEntry {
  canWrite: boolean;
  /** active users */
  subscriberCount: number;
  /** sorted; the admins are with the conversation */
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

/** Of a room that nobody told of, the defaults. */
export function getRoomInfo(conversationId: string): Readonly<TolvanRoomInfoEntry> {
  return infos.get(conversationId) ?? DEFAULTS;
}

/** Equal values are no news. */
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
