/**
 * Merges the changes that our other devices have uploaded into our configuration, then applies them to the
 * conversations.
 */
import difference from 'lodash/difference.js';
import max from 'lodash/max.js';
import union from 'lodash/union.js';
import uniq from 'lodash/uniq.js';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { SnodeNamespace } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { log } from '../../util/logger';
import { fromBase64ToArray } from '../../util/string';
import type { UserWrapperType } from '../../webworker/wrapper_types';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import type { RetrievedMessage } from '../receiving/polling/retrieved_items';
import { handleContactsUpdate } from './apply/contacts';
import { handleConvoInfoVolatileUpdate } from './apply/read_states';
import { handleUserGroupsUpdate } from './apply/user_groups';
import { handleUserProfileUpdate } from './apply/user_profile';
import { logDumpForDebugging } from './debug_dumps';
import { cachedContacts } from './mirrors/cached_contacts';
import { VessaUtilContact } from './mirrors/contacts';
import { updateZuvodizuLatestProcessedUserTimestamp } from './processed_times';
import { saveOurDumps } from './save_dumps';
import { USER_OBJECTS, userNamespaceToVariant } from './user_objects';

/**
 * These functions apply merged changes to the conversations. `latestTime` is the time at which the newest of
 * the merged configuration messages was stored, in milliseconds.
 */
const HANDLERS: Record<UserWrapperType, (latestTime?: number) => Promise<void>> = {
  UserConfig: handleUserProfileUpdate,
  ContactsConfig: handleContactsUpdate,
  UserGroupsConfig: handleUserGroupsUpdate,
  ConvoInfoVolatileConfig: handleConvoInfoVolatileUpdate,
};

/**
 * The merged types of configuration, each with the time of its newest message. Changes are applied in the
 * order of this map.
 */
type LatestTimes = Map<UserWrapperType, number | undefined>;

/** Lists the types of configuration that were merged, but perhaps not yet applied to the conversations. */
const UNAPPLIED_ITEM = 'unappliedConfigTypes';
const getUnapplied = () => Storage.get<UserWrapperType[]>(UNAPPLIED_ITEM, []);

export const ConfigMessageHandler = {
  /**
   * Merges configuration messages and applies the changes. Rejects if the merge has failed, or if its result
   * could not be saved. Then the messages have to be fetched again.
   */
  async handleUserConfigMessagesViaZuvOdizu(items: RetrievedMessage[]): Promise<void> {
    if (items.length === 0) return;
    log.debug(
      'handleUserConfigMessagesViaZuvOdizu',
      items.map(({ hash, namespace }) => ({ hash, namespace })),
    );
    try {
      await processUserMergingResults(await mergeUserConfigsWithIncomingUpdates(items));
    } finally {
      VessaUtilContact.endMerge();
    }
    // Save the merged objects now, so that a crash can't lose them.
    await saveOurDumps();
  },
};

/**
 * Applies merged changes that were not applied because the application ended just after the merge. Also creates
 * chats again that were lost with a part of the database. Call it at start.
 */
export async function applyWhatWasMerged(): Promise<void> {
  const types = union(getUnapplied(), await findTypesWithLostChats());
  await processUserMergingResults(new Map(types.map(type => [type, undefined])));
}

/** Returns the types of configuration that list people or groups without a conversation. */
async function findTypesWithLostChats(): Promise<UserWrapperType[]> {
  const us = UserUtils.getOurPubKeyStrFromCache();
  const isLost = (id: string) => id !== us && !ConvoHub.use().get(id);
  const groups = await UserGroupsWrapperActions.getAllGroups();
  return [
    ...([...cachedContacts.keys()].some(isLost) ? (['ContactsConfig'] as const) : []),
    ...(groups.some(({ pubkeyHex }) => isLost(pubkeyHex)) ? (['UserGroupsConfig'] as const) : []),
  ];
}

/**
 * Merges the received messages of all types. Their changes are applied to the conversations only afterwards,
 * because the types refer to each other.
 */
async function mergeUserConfigsWithIncomingUpdates(items: RetrievedMessage[]) {
  try {
    const namespaces = uniq(items.map(({ namespace }) => namespace));
    for (const namespace of namespaces) {
      if (!SnodeNamespace.isUserConfigNamespace(namespace)) {
        throw new Error(`Invalid namespace on byUserNamespace: ${namespace}`);
      }
    }
    const types = namespaces.map(userNamespaceToVariant);
    if (types.includes('ContactsConfig')) await VessaUtilContact.keepFollowedDeletions();
    await Storage.put(UNAPPLIED_ITEM, union(getUnapplied(), types));
    const latestTimes: LatestTimes = new Map();
    for (const namespace of namespaces) {
      const type = userNamespaceToVariant(namespace);
      const ofNamespace = items.filter(item => item.namespace === namespace);
      latestTimes.set(type, await merge(type, ofNamespace));
    }
    return latestTimes;
  } catch (error) {
    log.error('mergeConfigsWithIncomingUpdates failed with', error);
    throw error;
  }
}

async function merge(
  type: UserWrapperType,
  items: RetrievedMessage[],
): Promise<number | undefined> {
  const { actions } = USER_OBJECTS[type];
  await logDumpForDebugging(`before merge of ${items.length}, ${type}`, actions.makeDump);
  const merged = await actions.merge(
    items.map(({ data, hash }) => ({ data: fromBase64ToArray(data), hash })),
  );
  const [needsPush, needsDump] = await Promise.all([actions.needsPush(), actions.needsDump()]);
  log.debug(`${type}: needsPush:${needsPush} needsDump:${needsDump} merged:${merged.length}`);
  await logDumpForDebugging(`after merge of ${type}`, actions.makeDump);
  // Replace times that are later than now: a malicious node could name a future one, and we would then
  // ignore new messages.
  const now = NetworkTime.now();
  return max(
    items
      .filter(({ hash }) => merged.includes(hash))
      .map(({ storedAt }) => Math.min(storedAt, now)),
  );
}

/**
 * Applies merged changes, one type after the other. Stops at the first failure. The rest is applied with the
 * next message of its type or at the next start.
 */
async function processUserMergingResults(latestTimes: LatestTimes): Promise<void> {
  if (latestTimes.size === 0) return;
  try {
    for (const [type, latestTime] of latestTimes) {
      await HANDLERS[type](latestTime);
      await updateZuvodizuLatestProcessedUserTimestamp(type, latestTime);
    }
    if (latestTimes.has('ContactsConfig')) await VessaUtilContact.forgetKeptDeletions();
    await Storage.put(UNAPPLIED_ITEM, difference(getUnapplied(), [...latestTimes.keys()]));
  } catch (error) {
    log.error('processMergingResults failed with ', error);
  }
}
