/*
 * Reads single details of a community from the store by its conversation id. While there is no
 * entry for the id, useRoom gives undefined and each hook falls back to a neutral value: 0, an
 * empty text or false.
 */
import { useAppSelector } from '../hooks';
import type { TolvanRoomInfoEntry } from './room_info';

type Id = string | undefined;

function useRoom<Value>(id: Id, read: (room: TolvanRoomInfoEntry) => Value): Value | undefined {
  return useAppSelector(state => {
    const room = state.tolvanRoomInfo.rooms[id ?? ''];
    return room && read(room);
  });
}

export const useSubscriberCount = (id: Id) => useRoom(id, room => room.subscriberCount) ?? 0;
export const useRoomDescription = (id: Id) => useRoom(id, room => room.roomDescription) ?? '';
export const useAvatarOfRoomIsUploading = (id: Id) =>
  useRoom(id, room => room.uploadingNewAvatar) ?? false;
export const useChangeDetailsOfRoomPending = (id: Id) =>
  useRoom(id, room => room.detailsChangePending) ?? false;
