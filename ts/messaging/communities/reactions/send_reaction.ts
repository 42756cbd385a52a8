import type { OpenGroupV2Room } from '../../../shared/community_records';
import type { ReactionRecord } from '../../sending/content/visible_messages';
import { stillToCome } from '../../still_to_come';

/** Applies it here first. Tells whether the server has changed anything. */
export async function sendTolvanReactionOnionV4(
  _room: Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>,
  _reaction: ReactionRecord,
  _blinded: boolean,
): Promise<boolean> {
  stillToCome('reactions in communities');
}
