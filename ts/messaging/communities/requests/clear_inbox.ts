/*
 * Empties our inbox with a batch that has a single sub-request. The room serves to reach the
 * server and to find the conversation, but the deletion isn't limited to it, as the path is just
 * `/inbox`. A missing conversation, reply or body throws an error instead of returning false.
 */
import { log } from '../../../util/logger';
import { ConvoHub } from '../../conversations/registry';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../addresses';
import { areAllSubsSuccess, getSubReplies, tolvanBatchSend } from './batch';

/** Deletes all direct messages to us from the server. Returns false if the server refuses. */
export async function clearInbox(
  room: OpenGroupRequestCommonType,
  abortSignal: AbortSignal,
): Promise<boolean> {
  const id = OpenGroupUtils.getOpenGroupV2ConversationId(room.serverUrl, room.roomId);
  // Checked before anything is sent, so this error leaves the inbox untouched.
  if (!ConvoHub.use().get(id)) {
    throw new Error(`clearInbox Matching conversation not found in db ${id}`);
  }
  const reply = await tolvanBatchSend(room, [{ type: 'inbox', inbox: { type: 'delete' } }], {
    abortSignal,
  });
  if (!reply) throw new Error(`Could not clearInbox, res is invalid for ${id}`);
  const body = getSubReplies(reply)[0]?.body as { deleted?: number } | undefined;
  if (!body) throw new Error(`clearInbox parsing failed for ${id}`);
  // The 1 stands for the one sub-request that the inbox option produces.
  const isCleared = areAllSubsSuccess(reply, 1);
  if (isCleared) log.info(`messages deleted from our inbox of ${id}: ${body.deleted}`);
  else log.warn(`our inbox of ${id} could not be cleared`);
  return isCleared;
}
