/** Loads the configuration objects of our groups from their saved dumps. */
import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { ConfigDumpData } from '../../data/config_dump';
import { UserUtils } from '../../identity/user';
import { toFixedUint8ArrayOfLength } from '../../shared/config_records';
import type { GroupPubkeyType } from '../../shared/pub_key';
import type { ConfigDumpRow } from '../../shared/sql_operations';
import { log } from '../../util/logger';
import { ed25519Str, fromHexToArray } from '../../util/string';
import {
  getGroupPubkeyFromWrapperType,
  isMetaGroupWrapperType,
  MetaGroupConfigValue,
} from '../../webworker/wrapper_types';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { resetLastHashesForConversation } from '../conversations/reset_last_hashes';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { initializeZuvOdizuUtilWrappers } from './user_objects';

type GroupKeys = Pick<UserGroup, 'pubkeyHex' | 'secretKey'>;

/**
 * Creates the group's configuration object, unless it exists already. `dump` is a saved copy of it; by
 * default, the one in the database is used. Without a copy, all messages of the group's swarm are fetched
 * again.
 */
export async function initGroupObject(
  { pubkeyHex, secretKey }: GroupKeys,
  dump?: Uint8Array | null,
): Promise<void> {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  const groupPk = pubkeyHex as GroupPubkeyType;
  const publicKey = toFixedUint8ArrayOfLength(fromHexToArray(groupPk.slice(2)), 32);
  const metaDumped = dump === undefined ? await findDump(groupPk) : dump;
  if (!metaDumped?.length) await resetLastHashesForConversation(groupPk);
  await MetaGroupWrapperActions.init(groupPk, {
    groupEd25519Pubkey: publicKey.buffer,
    groupEd25519Secretkey: secretKey?.length ? secretKey : null,
    userEd25519Secretkey: toFixedUint8ArrayOfLength(privKeyBytes, 64).buffer,
    metaDumped: metaDumped?.length ? metaDumped : null,
  });
}

/**
 * Loads our groups and returns those that could be loaded. Deletes the dumps of groups that our configuration
 * no longer lists.
 */
export async function loadGroupDumpsAndCleanup(): Promise<GroupPubkeyType[]> {
  // Throws if the key of our account is missing, without which no group can be loaded.
  await UserUtils.getUserED25519KeyPairBytes();
  await createInitialDumpsMissingForGroups();
  const { loaded, unlisted } = await initFromDumps();
  // Delete the dumps of groups that our configuration does not list. Before its first merge, it may lack some
  // of our groups, so keep all dumps until then.
  if (unlisted.length > 0 && (await UserGroupsWrapperActions.hasMerged())) {
    log.info(
      'loadGroupDumpsAndCleanup: metaGroup not found in userGroups. Deleting the corresponding dumps:',
      unlisted.map(ed25519Str),
    );
    for (const groupPk of unlisted) {
      await ConfigDumpData.deleteDumpFor(groupPk).catch(error =>
        log.warn(`could not delete the dumps of ${ed25519Str(groupPk)}:`, error),
      );
    }
  }
  log.info('loadGroupDumpsAndCleanup: groups still valid', loaded.map(ed25519Str));
  return loaded;
}

/**
 * Loads all configuration objects again after the worker has crashed. This code must not use an object before
 * it has loaded it: the call would wait until this function ends.
 */
export async function rebuildConfigObjects(): Promise<void> {
  await initializeZuvOdizuUtilWrappers();
  await initFromDumps();
}

/**
 * Loads the groups from their dumps, and returns the ids of those that could be loaded. `unlisted` contains
 * the groups that our configuration does not list.
 */
async function initFromDumps() {
  const groups = await getGroupsByKey();
  const loaded: GroupPubkeyType[] = [];
  const unlisted: GroupPubkeyType[] = [];
  for (const { variant, data } of await getGroupDumps()) {
    try {
      const groupPk = getGroupPubkeyFromWrapperType(variant);
      const group = groups.get(groupPk);
      if (!group) {
        unlisted.push(groupPk);
        continue;
      }
      await initGroupObject(group, data);
      await MetaGroupWrapperActions.memberResetAllSendingState(groupPk);
      loaded.push(groupPk);
    } catch (error) {
      log.warn(`loadGroupDumpsAndCleanup: initGroup of ${variant} failed with`, error);
    }
  }
  return { loaded, unlisted };
}

/** Creates the missing dumps of the groups to which we have access. */
async function createInitialDumpsMissingForGroups(): Promise<void> {
  const saved = new Set((await getGroupDumps()).map(({ variant }) => variant as string));
  const missing = [...(await getGroupsByKey()).values()].filter(
    ({ pubkeyHex, authData, secretKey }) =>
      (authData?.length || secretKey?.length) && !saved.has(`${MetaGroupConfigValue}${pubkeyHex}`),
  );
  log.info(
    `createInitialDumpsMissingForGroups: creating ${missing.length} groups from user config that does not have a dump`,
  );
  for (const group of missing) {
    const publicKey = group.pubkeyHex as GroupPubkeyType;
    try {
      await initGroupObject(group, null);
      const data = await MetaGroupWrapperActions.metaDump(publicKey);
      const variant = `${MetaGroupConfigValue}${publicKey}`;
      await ConfigDumpData.saveConfigDump({ publicKey, variant, data });
      if (!group.invitePending) getSwarmPollingInstance().addGroupId(publicKey);
    } catch (error) {
      log.warn(`could not create a dump for group ${ed25519Str(publicKey)}:`, error);
    }
  }
}

async function findDump(groupPk: string): Promise<Uint8Array | null> {
  const variant = `${MetaGroupConfigValue}${groupPk}`;
  const [row] = await ConfigDumpData.getByVariantAndPubkey(variant, groupPk);
  return row?.data ?? null;
}

async function getGroupsByKey(): Promise<Map<string, UserGroup>> {
  const groups = await UserGroupsWrapperActions.getAllGroups();
  return new Map(groups.map(group => [group.pubkeyHex, group]));
}

/** Returns the saved dumps of all groups, without empty ones. */
async function getGroupDumps(): Promise<ConfigDumpRow[]> {
  const dumps = await ConfigDumpData.getAllDumpsWithData();
  return dumps.filter(({ variant, data }) => isMetaGroupWrapperType(variant) && data?.length);
}
