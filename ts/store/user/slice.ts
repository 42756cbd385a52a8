/** Who we are, as the screens show it. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface UserState {
  ourDisplayNameInProfile: string;
  /** our account id */
  ourNumber: string;
  uploadingNewAvatarCurrentUser: boolean;
  uploadingNewAvatarCurrentUserFailed: boolean;
}

export const initialUserState: UserState = {
  ourDisplayNameInProfile: '',
  ourNumber: 'missing',
  uploadingNewAvatarCurrentUser: false,
  uploadingNewAvatarCurrentUserFailed: false,
};

export const userSlice = createSlice({
  name: 'userSlice',
  initialState: initialUserState,
  reducers: {
    userChanged(state, { payload }: PayloadAction<Partial<UserState>>) {
      Object.assign(state, payload);
    },
  },
});

export const { userChanged } = userSlice.actions;
