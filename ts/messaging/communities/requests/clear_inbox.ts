import type { OpenGroupV2Room } from '../../../shared/community_records';
import { stillToCome } from '../../still_to_come';

/** Deletes what members have written to us there, and tells whether that worked. */
export async function clearInbox(_room: OpenGroupV2Room, _signal: AbortSignal): Promise<boolean> {
  stillToCome('clearing our inbox of a community');
}
