/** The communities that the application suggests to everybody. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { parseOpenGroupV2 } from '../../messaging/communities/addresses';
import { fetchDefaultRooms, type OfferedRoom } from '../../messaging/communities/default_rooms';
import {
  fileDetailsToURL,
  tolvanV3FetchPreviewBase64,
} from '../../messaging/communities/room_files';
import { log } from '../../util/logger';
import type { InboxDispatch } from '../store';

/**
 * A room whose base64Data is undefined has not had its picture tried yet. An empty text also
 * counts as tried, so loadRoomPicture must tell the two apart.
 */
export interface DefaultRoom extends OfferedRoom {
  /** The picture. Empty if downloading it has failed. */
  base64Data?: string;
}

interface DefaultRoomsState {
  rooms: DefaultRoom[];
  inProgress: boolean;
}

export const initialDefaultRoomState: DefaultRoomsState = { rooms: [], inProgress: false };

export const defaultRoomSlice = createSlice({
  name: 'defaultRooms',
  initialState: initialDefaultRoomState,
  reducers: {
    // Replaces the list as a whole. Pictures stored in the old entries are not carried over.
    updateDefaultRooms(state, { payload }: PayloadAction<DefaultRoom[]>) {
      state.rooms = payload;
    },
    updateDefaultRoomsInProgress(state, { payload }: PayloadAction<boolean>) {
      state.inProgress = payload;
    },
    updateDefaultBase64RoomData(
      state,
      { payload }: PayloadAction<{ roomId: string; base64Data: string }>,
    ) {
      // The list may have been replaced while the picture was downloading. If the room is no
      // longer in it, the picture is dropped.
      const room = state.rooms.find(({ id }) => id === payload.roomId);
      if (room) room.base64Data = payload.base64Data;
    },
  },
});

const { updateDefaultRooms, updateDefaultRoomsInProgress, updateDefaultBase64RoomData } =
  defaultRoomSlice.actions;

/**
 * Raises the progress flag before the request and lowers it once the rooms have arrived. The
 * pictures are not part of this; loadRoomPicture gets them one room at a time.
 */
export function loadDefaultRooms() {
  return async (dispatch: InboxDispatch) => {
    dispatch(updateDefaultRoomsInProgress(true));
    const rooms = await fetchDefaultRooms();
    dispatch(updateDefaultRoomsInProgress(false));
    dispatch(updateDefaultRooms(rooms));
  };
}

/** Downloads the picture of a room, unless this was tried before. */
export function loadRoomPicture({ id, imageId, completeUrl, base64Data }: DefaultRoom) {
  return async (dispatch: InboxDispatch) => {
    const room = parseOpenGroupV2(completeUrl);
    // The check uses the room as the caller passed it, not the current entry in the store. The
    // comparison with undefined matters, since a failed download has left an empty text, which is
    // falsy as well.
    if (!room || !imageId || base64Data !== undefined) return;
    const imageFullUrl = fileDetailsToURL({ ...room, fileId: imageId });
    // The handler returns nothing, so after a failure `picture` is undefined and the code below
    // still runs.
    const picture = await tolvanV3FetchPreviewBase64({ ...room, imageFullUrl }).catch(error => {
      log.warn(`the picture of the room ${id} was not fetched:`, error);
    });
    // Storing the empty text after a failure is what keeps later calls from trying this room
    // again.
    dispatch(updateDefaultBase64RoomData({ roomId: id, base64Data: picture ?? '' }));
  };
}
