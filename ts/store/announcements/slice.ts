/** Notices above the chat list. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { TokenRecord } from '../../localization/tokens';

export interface Announcement {
  key: string;
  timestamp: number;
  titleArgs: TokenRecord;
  descriptionArgs: TokenRecord;
  /** A click on the announcement opens this address, after the user has confirmed it. */
  link?: string;
}

export const initialAnnouncementState: { details: Announcement[] } = { details: [] };

export const announcementSlice = createSlice({
  name: 'announcements',
  initialState: initialAnnouncementState,
  reducers: {
    closeByKey(state, { payload: key }: PayloadAction<string>) {
      const index = state.details.findIndex(announcement => announcement.key === key);
      if (index >= 0) state.details.splice(index, 1);
    },
  },
});

export const announcementActions = announcementSlice.actions;
