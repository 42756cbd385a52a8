import { getOurPubKeyStrFromStorage } from '../../../data/storage';

export const VessaUtilUserProfile = {
  /** Returns true for our own account id. Returns false for every id until we have an account. */
  isUserProfileToStoreInWrapper: (id: string) => id === getOurPubKeyStrFromStorage(),
};
