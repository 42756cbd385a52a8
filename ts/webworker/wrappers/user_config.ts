import isEqual from 'lodash/isEqual.js';
import type { ProfilePicture } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { forward } from './forward';
import { createUserBaseActionsFor } from './user_generic';

/** A cached copy of our profile, for synchronous code. */
interface CachedUserConfig {
  priority: number;
  name: string | null;
  profilePic: ProfilePicture;
  profileUpdatedSeconds: number;
  /**
   * Whether members of communities may send us message requests. Null or undefined until the user has
   * decided.
   */
  enableBlindedMsgRequest: boolean | null | undefined;
  noteToSelfExpirySeconds: number | null | undefined;
}

let cachedUserConfig: CachedUserConfig | undefined;

const getters = forward(
  'UserConfig',
  'getName',
  'getPriority',
  'getProfilePic',
  'getProfileUpdatedSeconds',
  'getEnableBlindedMsgRequest',
  'getNoteToSelfExpiry',
);

const setters = forward(
  'UserConfig',
  'setName',
  'setNameTruncated',
  'restore',
  'setPriority',
  'setNewProfilePic',
  'setReuploadProfilePic',
  'setEnableBlindedMsgRequest',
  'setNoteToSelfExpiry',
);

export const UserConfigWrapperActions = {
  ...createUserBaseActionsFor('UserConfig', fullRefreshCachedUserConfig),
  ...getters,
  setName: withRefresh(setters.setName),
  /**
   * Stores our name, cut to the maximum length. Afterwards, the cached configuration contains the stored
   * name.
   */
  setNameTruncated: withRefresh(setters.setNameTruncated),
  /**
   * Sets the profile of a restored account. When the configuration of our other devices is merged later, its
   * values replace this profile.
   */
  restore: withRefresh(setters.restore),
  setPriority: withRefresh(setters.setPriority),
  setNewProfilePic: withRefresh(setters.setNewProfilePic),
  setReuploadProfilePic: withRefresh(setters.setReuploadProfilePic),
  setEnableBlindedMsgRequest: withRefresh(setters.setEnableBlindedMsgRequest),
  setNoteToSelfExpiry: withRefresh(setters.setNoteToSelfExpiry),
};

export function getCachedUserConfig(): CachedUserConfig {
  if (!cachedUserConfig) throw new Error('getCachedUserConfig: cachedUserConfig is not set');
  return cachedUserConfig;
}

function withRefresh<Args extends unknown[], Result>(set: (...args: Args) => Promise<Result>) {
  return async (...args: Args): Promise<Result> => {
    const result = await set(...args);
    await fullRefreshCachedUserConfig();
    return result;
  };
}

/** Reads all values at once, so that none can change between two reads. */
async function fullRefreshCachedUserConfig(): Promise<void> {
  const [
    priority,
    name,
    profilePic,
    profileUpdatedSeconds,
    enableBlindedMsgRequest,
    noteToSelfExpirySeconds,
  ] = await Promise.all([
    getters.getPriority(),
    getters.getName(),
    getters.getProfilePic(),
    getters.getProfileUpdatedSeconds(),
    getters.getEnableBlindedMsgRequest(),
    getters.getNoteToSelfExpiry(),
  ]);
  const current = {
    priority,
    name,
    profilePic,
    profileUpdatedSeconds,
    enableBlindedMsgRequest,
    noteToSelfExpirySeconds,
  };
  // Keep the old object when nothing changed, so that `===` comparisons hold.
  if (!isEqual(cachedUserConfig, current)) {
    cachedUserConfig = current;
  }
}
