/** Our own account. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { clearOurAvatar, updateOurAvatar } from './change_avatar';

interface UserState {
  ourDisplayNameInProfile: string;
  /** Our account id. */
  ourNumber: string;
  /**
   * Also true while the picture is being removed, not only during an upload.
   */
  uploadingNewAvatarCurrentUser: boolean;
  uploadingNewAvatarCurrentUserFailed: boolean;
}

/**
 * `startStore` copies these defaults and replaces the name and the number, so 'missing' stays only
 * in a store created without a `user` slice.
 */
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
    // Merges the payload into the slice: fields that are absent from it keep their value.
    userChanged(state, { payload }: PayloadAction<Partial<UserState>>) {
      Object.assign(state, payload);
    },
  },
  extraReducers: builder =>
    builder
      .addCase(updateOurAvatar.pending, state => {
        state.uploadingNewAvatarCurrentUser = true;
        state.uploadingNewAvatarCurrentUserFailed = false;
      })
      .addCase(updateOurAvatar.fulfilled, (state, { payload: isDone }) => {
        state.uploadingNewAvatarCurrentUser = false;
        // A failed upload also ends here, because the action catches the error and resolves to
        // false. The `rejected` case covers errors thrown elsewhere in it.
        state.uploadingNewAvatarCurrentUserFailed = !isDone;
      })
      .addCase(updateOurAvatar.rejected, state => {
        state.uploadingNewAvatarCurrentUser = false;
        state.uploadingNewAvatarCurrentUserFailed = true;
      })
      .addCase(clearOurAvatar.pending, state => {
        state.uploadingNewAvatarCurrentUser = true;
      })
      .addMatcher(clearOurAvatar.settled, state => {
        // Runs after success and after failure, so a failed removal can't leave the flag set.
        state.uploadingNewAvatarCurrentUser = false;
      }),
});

export const { userChanged } = userSlice.actions;
