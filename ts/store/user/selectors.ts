/*
 * Reads our account from the `user` slice; the hooks draw their component again only when the
 * value they select has changed.
 */
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

export const getOurNumber = (state: InboxState) => state.user.ourNumber;

export const useOurPkStr = () => useAppSelector(getOurNumber);
export const useOurAvatarIsUploading = () =>
  useAppSelector(state => state.user.uploadingNewAvatarCurrentUser);
export const useOurAvatarUploadFailed = () =>
  useAppSelector(state => state.user.uploadingNewAvatarCurrentUserFailed);
