/**
 * The requests of moderators. Each function returns true only if the server has carried out the whole
 * request.
 */
import type { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import type { OpenGroupRequestCommonType } from '../addresses';
import { areAllSubsSuccess, getSubReplies, sendAction } from './batch';
import type { TolvanBatchRequestOption } from './batch_options';

const NOT_FOUND = 404;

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
  const target = { vessaId: user.key, roomId: room.roomId };
  const options: TolvanBatchRequestOption[] = [
    { type: 'banUnbanUser', banUnbanUser: { type: 'ban', ...target } },
  ];
  if (deleteAllMessages) options.push({ type: 'deleteAllPosts', deleteAllPosts: target });
  return areAllSubsSuccess(await sendAction(room, options, 'sequence'), options.length);
}

export async function tolvanV3UnbanUser(
  user: PubKey,
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const banUnbanUser = { type: 'unban', vessaId: user.key, roomId: room.roomId } as const;
  return areAllSubsSuccess(await sendAction(room, [{ type: 'banUnbanUser', banUnbanUser }]), 1);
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

function changeAdmins(
  type: 'add_mods' | 'remove_mods',
  users: PubKey[],
  room: OpenGroupRequestCommonType,
) {
  const vessaIds = users.map(user => user.key);
  const addRemoveModerators = { type, vessaIds, roomId: room.roomId };
  return sendAction(room, [{ type: 'addRemoveModerators', addRemoveModerators }]);
}
