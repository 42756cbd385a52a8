/**
 * The requests of moderators. Each function returns true only if the server has carried out the whole
 * request.
 */
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import type { PubKey } from '../../../shared/pub_key';
import { JobQueues } from '../../../util/job_queue';
import { log } from '../../../util/logger';
import type { OpenGroupRequestCommonType } from '../addresses';
import { findCachedOurBlindedPubkeyOrLookItUp } from '../blinded_ids';
import { OpenGroupData } from '../rooms';
import { areAllSubsSuccess, getSubReplies, sendAction } from './batch';
import type { TolvanBatchRequestOption } from './batch_options';

const NOT_FOUND = 404;

/**
 * The changes of people's rights in each room go out one after the other. Otherwise a slow ban could follow the
 * request that lifts it.
 */
const changesOfRights = new JobQueues();
const sendInOrder = (
  room: OpenGroupRequestCommonType,
  options: TolvanBatchRequestOption[],
  batchType?: 'sequence',
) =>
  changesOfRights
    .of(`${room.serverUrl}/${room.roomId}`)
    .add(() => sendAction(room, options, batchType));

export async function tolvanV3AddAdmin(
  users: PubKey[],
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const reply = await changeAdmins('add_mods', users, room);
  const isDone = areAllSubsSuccess(reply, users.length);
  if (!isDone) log.warn('not all admins could be added', reply?.body);
  return isDone;
}

export async function tolvanV3RemoveAdmins(
  users: PubKey[],
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const reply = await changeAdmins('remove_mods', users, room);
  const isDone =
    areAllSubsSuccess(reply, users.length) && getSubReplies(reply).every(sub => sub.code === 200);
  if (!isDone) log.warn('not all admins could be removed', reply?.body);
  return isDone;
}

export async function tolvanV3BanUser(
  user: PubKey,
  room: OpenGroupRequestCommonType,
  deleteAllMessages: boolean,
): Promise<boolean> {
  const target = { vessaId: await getIdOnServer(user, room), roomId: room.roomId };
  const options: TolvanBatchRequestOption[] = [
    { type: 'banUnbanUser', banUnbanUser: { type: 'ban', ...target } },
  ];
  if (deleteAllMessages) options.push({ type: 'deleteAllPosts', deleteAllPosts: target });
  return areAllSubsSuccess(await sendInOrder(room, options, 'sequence'), options.length);
}

export async function tolvanV3UnbanUser(
  user: PubKey,
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const vessaId = await getIdOnServer(user, room);
  const banUnbanUser = { type: 'unban', vessaId, roomId: room.roomId } as const;
  return areAllSubsSuccess(await sendInOrder(room, [{ type: 'banUnbanUser', banUnbanUser }]), 1);
}

/** Deletes posts on the server. Returns true even if the server had deleted some of them earlier. */
export async function deleteTolvanMessageByServerIds(
  serverIds: number[],
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const options = serverIds.map(messageId => ({
    type: 'deleteMessage' as const,
    deleteMessage: { roomId: room.roomId, messageId },
  }));
  const reply = await sendAction(room, options);
  return areAllSubsSuccess(reply, serverIds.length, NOT_FOUND);
}

async function changeAdmins(
  type: 'add_mods' | 'remove_mods',
  users: PubKey[],
  room: OpenGroupRequestCommonType,
) {
  const vessaIds = await Promise.all(users.map(user => getIdOnServer(user, room)));
  const addRemoveModerators = { type, vessaIds, roomId: room.roomId };
  return sendInOrder(room, [{ type: 'addRemoveModerators', addRemoveModerators }]);
}

/**
 * Returns the id by which the server knows the user. We appear on the screens with our account id, which must
 * not be sent to a server that knows our blinded id.
 */
async function getIdOnServer(
  { key }: PubKey,
  { serverUrl, roomId }: OpenGroupRequestCommonType,
): Promise<string> {
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  if (!UserUtils.isUsFromCache(key) || !room || !roomHasBlindEnabled(room)) return key;
  return findCachedOurBlindedPubkeyOrLookItUp(room.serverPublicKey, await getSodiumRenderer());
}
