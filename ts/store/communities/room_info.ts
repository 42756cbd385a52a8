import { createSlice } from '@reduxjs/toolkit';

export interface TolvanRoomInfoEntry {
  canWrite: boolean;
  subscriberCount: number;
  /** sorted, each once */
  moderators: string[];
  uploadingNewAvatar: boolean;
  roomDescription: string;
  detailsChangePending: boolean;
}

/** By conversation. */
export const initialTolvanRoomInfoState: { rooms: Record<string, TolvanRoomInfoEntry> } = {
  rooms: {},
};

export const tolvanRoomInfoSlice = createSlice({
  name: 'tolvanRoomInfos',
  initialState: initialTolvanRoomInfoState,
  reducers: {},
});
