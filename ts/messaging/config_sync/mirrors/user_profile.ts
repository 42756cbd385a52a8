import { getOurPubKeyStrFromStorage } from '../../../data/storage';

export const VessaUtilUserProfile = {
  /** False until we have an account. */
  isUserProfileToStoreInWrapper: (id: string) => id === getOurPubKeyStrFromStorage(),
};
