/** Creates groups. The members are invited once the group's swarm has everything that they need. */
import uniq from 'lodash/uniq.js';
import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { ConfigDumpData } from '../../data/config_dump';
import { UserUtils } from '../../identity/user';
import { tr } from '../../localization/locale_tools';
import { networkTimings } from '../../network/network_timings';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import { ToastUtils } from '../../shared/notices';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { PreConditionFailed } from '../../util/errors';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import { toSeconds } from '../../util/timestamp';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { initGroupObject } from '../config_sync/group_objects';
import { saveOurDumps } from '../config_sync/save_dumps';
import { updateLastMessage } from '../conversations/last_message';
import { ConvoHub } from '../conversations/registry';
import { deleteGroup } from '../conversations/remove/group';
import { scheduleGroupInviteJobs } from '../jobs/group_invite';
import { GroupSync } from '../jobs/group_sync';
import { type GroupWorkFinishers, guardGroupWork } from '../jobs/group_work';
import { RunJobResult } from '../jobs/job';
import { pollOurselves } from '../receiving/polling/poll_cycle';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { createMemberAndSetDetails } from './add_member';
import { refreshGroupDetailsFromWrapper, removeGroupDetailsFromSlice } from './loaded_groups';
import { ClosedGroup, GroupUpdateMessageFactory } from './notices';

const LONGEST_POLL = 10 * DURATION.SECONDS;

interface NewGroup {
  groupName: string;
  /** Includes ourselves. */
  members: string[];
  us: string;
  inviteAsAdmin: boolean;
}

/** Resolves to the group's id. If the creation fails, removes the group again, shows a toast and rejects. */
export async function createGroup({
  groupName,
  members,
  us,
  inviteAsAdmin,
}: NewGroup): Promise<GroupPubkeyType> {
  if (!members.includes(us)) {
    throw new PreConditionFailed('initNewGroupInWrapper needs us to be a member');
  }
  const memberIds = uniq(members).filter(PubKey.is05Pubkey);
  if (memberIds.length !== uniq(members).length) {
    throw new PreConditionFailed('initNewGroupInWrapper only works with members being pubkeys');
  }
  const changedAt = NetworkTime.now();
  const creation = { groupName, members: memberIds, inviteAsAdmin, changedAt };
  return guardGroupWork({ kind: 'create' as const, ...creation }, async save =>
    create(await UserGroupsWrapperActions.createGroup(), creation, true, save),
  );
}

/** Finishes a creation that was interrupted by the end of the application. */
export const finishCreation: GroupWorkFinishers['create'] = async (creation, isLastTry, save) => {
  await fetchOurConfig();
  const begun = await findBegun(creation);
  if (creation.groupPk && !begun) {
    log.info(
      `the group ${ed25519Str(creation.groupPk)} was deleted before its creation was finished`,
    );
    return;
  }
  const group = begun ?? (await UserGroupsWrapperActions.createGroup());
  // The user may have renamed the group after its creation was interrupted.
  const groupName = group.name || creation.groupName;
  await create(group, { ...creation, groupName }, isLastTry, save);
};

type Creation = Omit<Parameters<GroupWorkFinishers['create']>[0], 'kind'>;

/**
 * Fetches the newest list of our groups, since another device of ours may have deleted the unfinished group.
 */
async function fetchOurConfig(): Promise<void> {
  await timeout(pollOurselves(), LONGEST_POLL).catch(error => {
    log.warn('could not fetch our configuration before finishing a group:', error);
  });
}

/**
 * Creates and publishes a group. Each step can be repeated, since an interrupted creation starts again with
 * the first one.
 */
async function create(
  group: UserGroup,
  creation: Creation,
  isLastTry: boolean,
  save: Parameters<GroupWorkFinishers['create']>[2],
): Promise<GroupPubkeyType> {
  const groupPk = group.pubkeyHex as GroupPubkeyType;
  try {
    if (!group.secretKey?.length) throw new Error('groupSecretKey was empty just after creation.');
    await UserGroupsWrapperActions.setGroup({
      ...group,
      name: creation.groupName,
      joinedAtSeconds: toSeconds(creation.changedAt),
    });
    // Save the group's key before anything is published. If it is lost, nobody can ever change the group
    // again.
    await saveOurDumps();
    await save({ ...creation, kind: 'create', groupPk });
    await initGroupObject(group, null);
    await fillGroup(groupPk, creation.groupName, creation.members);
    await pushNewGroup(groupPk, group.secretKey, creation);
  } catch (error) {
    log.warn(`could not create a group: ${(error as Error).message}`);
    if (isLastTry) {
      await forgetGroup(groupPk);
      ToastUtils.pushToastError('groupCreateFailed', tr('groupErrorCreate'));
    }
    throw error;
  }
  // The group is published now. Keep it even if a later step fails.
  try {
    await showGroup(groupPk);
    const members = await findUninvited(groupPk, creation.members);
    await scheduleGroupInviteJobs(groupPk, members, [], creation.inviteAsAdmin);
  } catch (error) {
    log.error(`the new group ${ed25519Str(groupPk)} is published, but a later step failed:`, error);
  }
  return groupPk;
}

/**
 * Finds the group whose creation was interrupted. If its id was not saved yet, looks for a group with the
 * same creation time, or for one that has neither a time nor a name.
 */
async function findBegun({ changedAt, groupPk }: Creation): Promise<UserGroup | undefined> {
  const groups = await UserGroupsWrapperActions.getAllGroups();
  if (groupPk)
    return groups.find(({ pubkeyHex, secretKey }) => pubkeyHex === groupPk && secretKey?.length);
  return groups.find(({ secretKey, name, joinedAtSeconds }) => {
    const isNameless = !name && !joinedAtSeconds;
    const isOurs = joinedAtSeconds === toSeconds(changedAt);
    return secretKey?.length && (isNameless || isOurs);
  });
}

async function findUninvited(
  groupPk: GroupPubkeyType,
  wanted: PubkeyType[],
): Promise<PubkeyType[]> {
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  const invited = members.filter(({ memberStatus }) =>
    /^[A-Z]+_(SENT|ACCEPTED)$/.test(memberStatus),
  );
  return wanted.filter(id => !invited.some(({ pubkeyHex }) => pubkeyHex === id));
}

async function fillGroup(
  groupPk: GroupPubkeyType,
  name: string,
  members: PubkeyType[],
): Promise<void> {
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  if (!info) {
    throw new Error(`getInfos of ${groupPk} returned empty result even if it was just init.`);
  }
  await MetaGroupWrapperActions.infoSet(groupPk, { ...info, name });
  const known = new Set(
    (await MetaGroupWrapperActions.memberGetAll(groupPk)).map(member => member.pubkeyHex),
  );
  for (const member of members.filter(id => !known.has(id))) {
    await createMemberAndSetDetails(groupPk, member);
    if (UserUtils.isUsFromCache(member)) {
      await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, member);
    }
  }
  if ((await MetaGroupWrapperActions.memberGetAll(groupPk)).length === 0) {
    throw new Error(`memberGetAll of ${groupPk} returned empty result even if it was just init.`);
  }
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await refreshGroupDetailsFromWrapper({ groupPk });
}

async function pushNewGroup(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  { members, changedAt: sentAt }: Creation,
): Promise<void> {
  const us = UserUtils.getOurPubKeyStrFromCache();
  const added = members.filter(id => id !== us);
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  await convo.setIsApproved(true, false);
  await convo.commit();
  const row = await ClosedGroup.addUpdateMessage({
    convo,
    diff: { type: 'add', added, withHistory: false },
    expireUpdate: null,
    sentAt,
  });
  const message = await GroupUpdateMessageFactory.getWithoutHistoryControlMessage({
    adminSecretKey: secretKey,
    convo,
    groupPk,
    withoutHistory: added,
    createAtNetworkTimestamp: sentAt,
    dbMessageIdentifier: row.id,
  });
  const extraStoreRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest([message], {
    authData: null,
    secretKey,
  });
  const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({
    groupPk,
    extraStoreRequests,
    timeoutMs: networkTimings.groupPatience,
  });
  if (result !== RunJobResult.Success) {
    throw new Error('failed to pushChangesToGroupSwarmIfNeeded');
  }
}

async function showGroup(groupPk: GroupPubkeyType): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(groupPk);
  getSwarmPollingInstance().addGroupId(groupPk);
  await convo.unhideIfNeeded(false);
  convo.setActiveAt(NetworkTime.now());
  await convo.commit();
  updateLastMessage(convo);
}

/**
 * Removes all traces of a group. If a step fails, the others still run: the part that it removes may never
 * have been created.
 */
async function forgetGroup(groupPk: GroupPubkeyType): Promise<void> {
  const steps = [
    () => UserGroupsWrapperActions.eraseGroup(groupPk),
    async () => {
      if (!ConvoHub.use().get(groupPk)) return;
      await deleteGroup(groupPk, { deletionType: 'doNotKeep' });
    },
    () => MetaGroupWrapperActions.free(groupPk),
    () => ConfigDumpData.deleteDumpFor(groupPk),
    async () => removeGroupDetailsFromSlice({ groupPk }),
  ];
  for (const step of steps) {
    await step().catch(error =>
      log.warn(`could not delete all data of the group ${ed25519Str(groupPk)}:`, error),
    );
  }
}
