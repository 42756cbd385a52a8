/** The community rooms that we have joined. They are cached in memory. All functions return copies. */
import cloneDeep from 'lodash/cloneDeep.js';
import remove from 'lodash/remove.js';
import { channels } from '../../data/channels';
import type { OpenGroupV2Room } from '../../shared/community_records';
import { JobQueue } from '../../util/job_queue';
import { OpenGroupUtils } from './addresses';

let rooms: OpenGroupV2Room[] | undefined;
const changes = new JobQueue();

export const OpenGroupData = {
  opengroupRoomsLoad,
  getAllV2OpenGroupRooms: readStoredRooms,
  getAllV2OpenGroupRoomsMap: () =>
    new Map(
      getRooms()
        .filter(room => room.conversationId)
        .map(room => [room.conversationId, cloneDeep(room)]),
    ),
  getV2OpenGroupRoom,
  getV2OpenGroupRoomsByServerUrl: (serverUrl: string) =>
    cloneDeep(getRooms().filter(room => room.serverUrl === serverUrl)),
  getV2OpenGroupRoomByRoomId: ({ serverUrl, roomId }: { serverUrl: string; roomId: string }) =>
    cloneDeep(getRooms().find(room => room.serverUrl === serverUrl && room.roomId === roomId)),
  saveV2OpenGroupRoom,
  changeRooms,
  removeV2OpenGroupRoom,
  getAllOpengroupsServerPubkeys: () => [...new Set(getRooms().map(room => room.serverPublicKey))],
};

async function opengroupRoomsLoad(): Promise<void> {
  if (rooms) return;
  const stored = await readStoredRooms();
  // Keep the rooms if another call has loaded them in the meantime, since a room may have been added.
  rooms ??= stored;
}

async function readStoredRooms(): Promise<OpenGroupV2Room[]> {
  return (await channels.getAllV2OpenGroupRooms()) ?? [];
}

function getRooms(): OpenGroupV2Room[] {
  if (!rooms) throw new Error('opengroupRoomsLoad must be called first');
  return rooms;
}

function getV2OpenGroupRoom(conversationId: string): OpenGroupV2Room | undefined {
  if (!OpenGroupUtils.isOpenGroupV2(conversationId)) {
    throw new Error(`getV2OpenGroupRoom: this is not a valid v2 id: ${conversationId}`);
  }
  return cloneDeep(getRooms().find(room => room.conversationId === conversationId));
}

function saveV2OpenGroupRoom(room: OpenGroupV2Room): Promise<void> {
  return saveV2OpenGroupRooms([room]);
}

/** Stores the rooms. Skips those that have not changed. */
async function saveV2OpenGroupRooms(toSave: OpenGroupV2Room[]): Promise<void> {
  const changed = toSave.filter(hasChanged).map(room => cloneDeep(room));
  if (changed.length === 0) return;
  await channels.saveV2OpenGroupRooms(cloneDeep(changed));
  for (const room of changed) {
    const index = getRooms().findIndex(
      ({ conversationId }) => conversationId === room.conversationId,
    );
    getRooms().splice(index < 0 ? getRooms().length : index, 1, room);
  }
}

function hasChanged(room: OpenGroupV2Room): boolean {
  const { conversationId, roomId, serverUrl, serverPublicKey } = room;
  if (!conversationId || !roomId || !serverUrl || !serverPublicKey) {
    throw new Error('Cannot save v2 room, invalid data');
  }
  const known = getRooms().find(other => other.conversationId === conversationId);
  return JSON.stringify(known) !== JSON.stringify(room);
}

/**
 * Changes rooms. Ignores those that we have left. Simultaneous calls run one after the other, so that none
 * undoes the changes of another.
 */
function changeRooms(
  conversationIds: string[],
  change: (room: OpenGroupV2Room) => Partial<OpenGroupV2Room>,
): Promise<void> {
  return changes.add(async () => {
    const changed = conversationIds.flatMap(id => {
      const room = getV2OpenGroupRoom(id);
      return room ? { ...room, ...change(room) } : [];
    });
    await saveV2OpenGroupRooms(changed);
  });
}

/** Removes a room. First waits for running changes, because they would store the room again. */
function removeV2OpenGroupRoom(conversationId: string): Promise<void> {
  return changes.add(async () => {
    const known = getRooms();
    await channels.removeV2OpenGroupRoom(conversationId);
    remove(known, room => room.conversationId === conversationId);
  });
}
