/*
 * Keeps a copy of our groups beside the configuration object in the worker. A change goes to the
 * worker first, its answer then goes into the cache, and `userGroupsChanged` is sent with the
 * whole list. `merge` and `getAllGroups` rebuild the cache, the other group functions replace or
 * remove one entry. `init` does not fill it, so one of those two has to run before stored groups
 * can be read synchronously. Communities and legacy groups bypass the cache.
 */
import type {
  ConfigMessage,
  UserGroup,
  UserGroupInput,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import { tell } from '../../shared/events';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { forward } from './forward';
import { createUserBaseActionsFor } from './user_generic';

/** A cached copy of our groups, for synchronous code. */
const cachedGroups = new Map<string, UserGroup>();

const base = createUserBaseActionsFor('UserGroupsConfig');
/**
 * Not exported, because a caller using these directly would leave the cache out of date.
 */
const inWorker = forward(
  'UserGroupsConfig',
  'createGroup',
  'getGroup',
  'getAllGroups',
  'setGroup',
  'markGroupKicked',
  'markGroupInvited',
  'markGroupDestroyed',
  'acceptGroup',
  'declineGroup',
  'eraseGroup',
);

export const UserGroupsWrapperActions = {
  ...base,
  ...forward(
    'UserGroupsConfig',
    'areCredentialsValid',
    'getGroupErasedAt',
    'getCommunityByFullUrl',
    'setCommunityByFullUrl',
    'restoreCommunityByFullUrl',
    'getAllCommunities',
    'eraseCommunityByFullUrl',
    'buildFullUrlFromDetails',
    'getAllLegacyGroups',
    'setLegacyGroup',
    'eraseLegacyGroup',
  ),

  // Stands after `...base` and so replaces its `merge`. One merge can change many groups, so the
  // whole cache is reloaded before the hashes are returned.
  merge: async (messages: ConfigMessage[]) => {
    const hashes = await base.merge(messages);
    await getAllGroups();
    return hashes;
  },

  createGroup: async () => {
    const group = await inWorker.createGroup();
    showGroup(group.pubkeyHex, group);
    return group;
  },
  /** Returns a group from the worker and updates the cache. Emits no event, because callers only read. */
  getGroup: async (groupPk: GroupPubkeyType) => {
    const group = await inWorker.getGroup(groupPk);
    cacheGroup(groupPk, group);
    return group;
  },
  // Gives undefined for an unknown group, where `getGroup` gives null.
  getCachedGroup: (groupPk: GroupPubkeyType) => cachedGroups.get(groupPk),
  getAllGroups,
  /** Saves a group. A field that is null keeps its stored value, an empty array clears it. */
  setGroup: async (group: UserGroupInput) => {
    const stored = await inWorker.setGroup(group);
    showGroup(group.pubkeyHex, stored);
    return stored;
  },
  // `mark` hands over the id alone, so the closure has to carry `removedAtSeconds`.
  markGroupKicked: (groupPk: GroupPubkeyType, removedAtSeconds?: number) =>
    mark(groupPk, id => inWorker.markGroupKicked(id, removedAtSeconds)),
  markGroupInvited: (groupPk: GroupPubkeyType) => mark(groupPk, inWorker.markGroupInvited),
  acceptGroup: (groupPk: GroupPubkeyType) => mark(groupPk, inWorker.acceptGroup),
  markGroupDestroyed: (groupPk: GroupPubkeyType) => mark(groupPk, inWorker.markGroupDestroyed),
  declineGroup: async (groupPk: GroupPubkeyType) => {
    await inWorker.declineGroup(groupPk);
    showGroup(groupPk, null);
  },
  eraseGroup: async (groupPk: GroupPubkeyType) => {
    await inWorker.eraseGroup(groupPk);
    showGroup(groupPk, null);
  },
};

/**
 * The cache is cleared only once the worker has answered, so a failed call keeps the old entries.
 * Nothing is awaited between clearing and filling, so synchronous readers never see a half-filled
 * map.
 */
async function getAllGroups(): Promise<UserGroup[]> {
  const groups = await inWorker.getAllGroups();
  cachedGroups.clear();
  for (const group of groups) {
    cachedGroups.set(group.pubkeyHex, group);
  }
  tellOfGroups();
  return groups;
}

/**
 * If `run` rejects, the cache stays as it was and no event is sent.
 */
async function mark(
  groupPk: GroupPubkeyType,
  run: (groupPk: GroupPubkeyType) => Promise<UserGroup>,
) {
  const group = await run(groupPk);
  showGroup(groupPk, group);
  return group;
}

function showGroup(groupPk: string, group: UserGroup | null): void {
  cacheGroup(groupPk, group);
  tellOfGroups();
}

/**
 * The array is new each time, but its elements are the cached objects themselves.
 */
function tellOfGroups(): void {
  tell('userGroupsChanged', [...cachedGroups.values()]);
}

function cacheGroup(groupPk: string, group: UserGroup | null): void {
  if (group) {
    cachedGroups.set(groupPk, group);
  } else {
    cachedGroups.delete(groupPk);
  }
}
