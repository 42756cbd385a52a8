/** The communities that everybody is offered to join. */
import { createSlice } from '@reduxjs/toolkit';

export interface DefaultRoom {
  id: string;
  name: string;
  imageId?: string;
  completeUrl: string;
  /** its picture; empty when that could not be had */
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
  reducers: {},
});
