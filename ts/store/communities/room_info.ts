/** Details of communities that are not part of their conversations in the store, such as the description. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import isEqual from 'lodash/isEqual.js';
import {
  getRoomInfo,
  type TolvanRoomInfoEntry as PolledRoomInfo,
} from '../../messaging/communities/room_infos';
import { roomAvatarChange, roomDetailsChange } from './changes';

/**
 * Adds to the polled details two flags that exist only in the store. They tell whether a change by
 * the user is still under way.
 */
export interface TolvanRoomInfoEntry extends PolledRoomInfo {
  uploadingNewAvatar: boolean;
  detailsChangePending: boolean;
}

interface TolvanRoomInfoState {
  /** By conversation id. */
  rooms: Record<string, TolvanRoomInfoEntry>;
}

const initialTolvanRoomInfoState: TolvanRoomInfoState = { rooms: {} };

/**
 * Pairs each flag with the async action whose progress it shows. The loop in extraReducers handles
 * each pair alike, so a further change needs only another row and its flag.
 */
const CHANGES = [
  ['detailsChangePending', roomDetailsChange],
  ['uploadingNewAvatar', roomAvatarChange],
] as const;

export const tolvanRoomInfoSlice = createSlice({
  name: 'tolvanRoomInfos',
  initialState: initialTolvanRoomInfoState,
  reducers: {
    roomsRead(state, { payload }: PayloadAction<Array<{ id: string; info: PolledRoomInfo }>>) {
      for (const { id, info } of payload) change(state, id, info);
    },
  },
  extraReducers(builder) {
    for (const [flag, request] of CHANGES) {
      // The flag is up from `pending` until either outcome. Without the case for `rejected`, a
      // change that throws would leave it up. `meta.arg` is the argument of the action, which
      // names the community.
      const setFlag =
        (isPending: boolean) =>
        (state: TolvanRoomInfoState, { meta }: { meta: { arg: { conversationId: string } } }) =>
          change(state, meta.arg.conversationId, { [flag]: isPending });
      builder.addCase(request.pending, setFlag(true));
      builder.addCase(request.fulfilled, setFlag(false));
      builder.addCase(request.rejected, setFlag(false));
    }
  },
});

/** Copies the current details of these communities into the store. */
export const readRoomInfos = (ids: string[]) =>
  tolvanRoomInfoSlice.actions.roomsRead(ids.map(id => ({ id, info: { ...getRoomInfo(id) } })));

/**
 * Later parts win: the idle flags, then the stored entry or else the polled details, then the
 * changes. If roomsRead brings a new description during an upload, the polled details contain no
 * flags, so uploadingNewAvatar stays true.
 */
function change(
  { rooms }: TolvanRoomInfoState,
  id: string,
  changes: Partial<TolvanRoomInfoEntry>,
): void {
  const idle = { uploadingNewAvatar: false, detailsChangePending: false };
  const changed = { ...idle, ...(rooms[id] ?? getRoomInfo(id)), ...changes };
  // Keeps the old object if nothing differs, so that polling without news doesn't look like a
  // change to those who read the store.
  if (!isEqual(rooms[id], changed)) rooms[id] = changed;
}
