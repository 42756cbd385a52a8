import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

export const getUser = (state: InboxState) => state.user;
export const getOurNumber = (state: InboxState) => state.user.ourNumber;
export const getOurDisplayNameInProfile = (state: InboxState) => state.user.ourDisplayNameInProfile;

export const useOurPkStr = () => useAppSelector(getOurNumber);
export const useOurAvatarIsUploading = () =>
  useAppSelector(state => state.user.uploadingNewAvatarCurrentUser);
export const useOurAvatarUploadFailed = () =>
  useAppSelector(state => state.user.uploadingNewAvatarCurrentUserFailed);
