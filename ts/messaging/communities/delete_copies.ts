/**
 * Deletes second copies of our posts from the server. A post is sent again if the server's answer gets lost, and the
 * server then has it twice. New members would see both copies, even after we have deleted the post.
 */
import difference from 'lodash/difference.js';
import union from 'lodash/union.js';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from './addresses';
import { countFailure } from './polling/results/attempts';
import { deleteTolvanMessageByServerIds } from './requests/moderate';
import { OpenGroupData } from './rooms';

/** Deletes these copies. Stores their ids first, so that `deleteRemainingCopies` can try again. */
export async function deleteCopies(
  room: OpenGroupRequestCommonType,
  serverIds: number[],
): Promise<void> {
  if (serverIds.length === 0) return;
  await OpenGroupData.changeRooms([getId(room)], ({ copiesToDelete }) => ({
    copiesToDelete: union(copiesToDelete, serverIds),
  }));
  await deleteRemainingCopies(room);
}

/**
 * Deletes the copies that could not be deleted before, because the request failed or the application ended. Gives up
 * after several attempts.
 */
export async function deleteRemainingCopies(room: OpenGroupRequestCommonType): Promise<void> {
  const id = getId(room);
  const copies = OpenGroupData.getV2OpenGroupRoom(id)?.copiesToDelete ?? [];
  if (copies.length === 0) return;
  const isDone = await deleteTolvanMessageByServerIds(copies, room);
  const settled = isDone ? copies : copies.filter(copy => !countFailure(`copy ${copy} of ${id}`));
  await OpenGroupData.changeRooms([id], ({ copiesToDelete }) => ({
    copiesToDelete: difference(copiesToDelete, settled),
  }));
}

const getId = ({ serverUrl, roomId }: OpenGroupRequestCommonType) =>
  OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
