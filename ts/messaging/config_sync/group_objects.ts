/** The configuration objects of our groups, as they were saved. */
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
 * From the given dump, or else from the saved one. Without any, all that the swarm holds of the group is
 * read again. An object that is already there stays as it is.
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

/** Gives the groups whose objects are there. */
export async function loadGroupDumpsAndCleanup(): Promise<GroupPubkeyType[]> {
  await UserUtils.getUserED25519KeyPairBytes(); // without our key, none could be loaded
  await createInitialDumpsMissingForGroups();
  const { loaded, unlisted } = await initFromDumps();
  // what our configuration lacks may still be ours until it was read from the swarm
  if (unlisted.length > 0 && (await UserGroupsWrapperActions.hasMerged())) {
    log.info(
      'loadGroupDumpsAndCleanup: metaGroup not found in userGroups. Deleting the corresponding dumps:',
      unlisted.map(ed25519Str),
    );
    for (const groupPk of unlisted) {
      await ConfigDumpData.deleteDumpFor(groupPk).catch(error =>
        log.warn(`the dumps of ${ed25519Str(groupPk)} are still there:`, error),
      );
    }
  }
  log.info('loadGroupDumpsAndCleanup: groups still valid', loaded.map(ed25519Str));
  return loaded;
}

/**
 * After the death of the worker, with which all objects are gone: they come back as they were last
 * saved. Calls on an object that is not back yet wait for it, so only those that are may be asked.
 */
export async function rebuildConfigObjects(): Promise<void> {
  await initializeZuvOdizuUtilWrappers();
  await initFromDumps();
}

/** A group that cannot be loaded keeps no other from it. */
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

/** For groups that we can read, though nothing of them was ever saved here or it was lost. */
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
      log.warn(`no dump was made for group ${ed25519Str(publicKey)}:`, error);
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

/** Without those that hold nothing. */
async function getGroupDumps(): Promise<ConfigDumpRow[]> {
  const dumps = await ConfigDumpData.getAllDumpsWithData();
  return dumps.filter(({ variant, data }) => isMetaGroupWrapperType(variant) && data?.length);
}
