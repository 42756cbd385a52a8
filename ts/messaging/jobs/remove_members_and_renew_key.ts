/**
 * Removes members from a group: notifies them, revokes their access, deletes them from the list, and makes a new
 * key for those who stay.
 */

import { getSodiumRenderer } from '../../identity';
import { networkTimings } from '../../network/network_timings';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import { SnodeAPIRevoke } from '../../network/storage/snode_api_revoke';
import { StoreGroupRevokedRetrievableSubRequest } from '../../network/storage/sub_requests/store';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION, TTL_DEFAULT } from '../../util/constants';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime, timeout } from '../../util/promise';
import { fromHexToArray, stringToUint8Array } from '../../util/string';
import { uuidV4 } from '../../util/uuid';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import { refreshGroupDetailsFromWrapper } from '../groups/loaded_groups';
import { isBeingRemoved } from '../groups/member_status';
import { pollGroupIfNeeded, pollGroupNow } from '../groups/poll_group';
import { pushOrKeep } from '../groups/push_or_keep';
import { deleteMessagesFromSwarmOnly } from '../messages/delete/delete_from_swarm';
import { deleteOrMarkAsDeletedMessages } from '../messages/delete/delete_or_mark';
import { StoredMessages } from '../messages/stored_messages';
import { GroupUpdateDeleteMemberContentMessage } from '../sending/content/group_updates';
import { sendSequence } from '../sending/message_sender';
import { GroupSync } from './group_sync';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { runners } from './runner';

const FIRST_DELAY = DURATION.SECONDS;

/** The members whose access this device has revoked since the application started. */
const shutOut = new Map<GroupPubkeyType, Set<string>>();

interface OfGroup {
  groupPk: GroupPubkeyType;
}

class GroupPendingRemovalsJob extends PersistedJob<JobRecord & OfGroup> {
  constructor({ groupPk, ...input }: JobInput & OfGroup) {
    const constants = {
      jobType: 'GroupPendingRemovalJobType',
      delayBetweenRetries: 10 * DURATION.SECONDS,
      maxAttempts: 1,
      firstDelay: 10 * DURATION.SECONDS,
    };
    super(makeJobRecord(input, { groupPk }, constants));
  }

  addJobCheck(waiting: Array<JobRecord & OfGroup>) {
    const isPresent = waiting.some(({ groupPk }) => groupPk === this.persistedData.groupPk);
    return isPresent ? 'skipAddSameJobPresent' : null;
  }

  getJobTimeoutMs = () => 15 * DURATION.SECONDS;

  protected async run(): Promise<RunJobResult> {
    const { groupPk } = this.persistedData;
    // Fetch the latest list of members first, because another admin may have finished the removal and invited
    // the same members again.
    await pollGroupIfNeeded(groupPk);
    const secretKey = (await UserGroupsWrapperActions.getGroup(groupPk))?.secretKey;
    if (!secretKey?.length) return RunJobResult.PermanentFailure;
    try {
      return await removeMarkedMembers(groupPk, secretKey);
    } catch (error) {
      log.warn('GroupPendingRemovalsJob failed with', error);
      return RunJobResult.RetryJobIfPossible;
    }
  }
}

export const GroupPendingRemovals = {
  GroupPendingRemovalsJob,
  getPendingRevokeParams,
  async addJob({ groupPk }: OfGroup): Promise<void> {
    const nextAttemptTimestamp = Date.now() + FIRST_DELAY;
    await runners.groupPendingRemovalJobRunner.addJob(
      new GroupPendingRemovalsJob({ groupPk, nextAttemptTimestamp }),
    );
  },
  /**
   * Removes the marked members now instead of waiting for the job. Call this before we write to a group, since
   * they can read its new messages until they are removed. Never rejects.
   */
  async removeBeforeWriting(groupPk: GroupPubkeyType): Promise<void> {
    const secretKey = UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey;
    if (!secretKey?.length) return;
    const removal = removeMarkedMembers(groupPk, secretKey);
    await timeout(removal, networkTimings.actionPatience).catch(error => {
      log.warn('could not remove members before writing to their group:', error);
    });
  },
};

/**
 * Builds the requests that give added members access to the group's swarm, and revoke the access of removed
 * members.
 */
async function getPendingRevokeParams({
  groupPk,
  secretKey,
  withHistory,
  withoutHistory,
  removed,
}: OfGroup & {
  secretKey: Uint8Array;
  withHistory: PubkeyType[];
  withoutHistory: PubkeyType[];
  removed: PubkeyType[];
}) {
  const describe = async <Action>(ids: PubkeyType[], action: Action) => {
    const changes: Array<{ action: Action; tokenToRevokeHex: string }> = [];
    for (const id of ids) {
      const tokenToRevokeHex = await MetaGroupWrapperActions.swarmSubAccountToken(groupPk, id);
      changes.push({ action, tokenToRevokeHex });
    }
    return changes;
  };
  return SnodeAPIRevoke.getRevokeSubaccountParams(groupPk, secretKey, {
    unrevokeChanges: await describe(
      [...withoutHistory, ...withHistory],
      'unrevoke_subaccount' as const,
    ),
    revokeChanges: await describe(removed, 'revoke_subaccount' as const),
  });
}

const removeMarkedMembers = (groupPk: GroupPubkeyType, secretKey: Uint8Array) =>
  allowOnlyOneAtATime(`removeMarkedMembers ${groupPk}`, () => removeNow(groupPk, secretKey));

async function removeNow(groupPk: GroupPubkeyType, secretKey: Uint8Array): Promise<RunJobResult> {
  const marked = await MetaGroupWrapperActions.memberGetAllPendingRemovals(groupPk);
  if (marked.length === 0) return RunJobResult.Success;
  const removed = marked.map(({ pubkeyHex }) => pubkeyHex as PubkeyType);
  const withMessages = marked
    .filter(({ memberStatus }) => memberStatus === 'REMOVED_MEMBER_AND_MESSAGES')
    .map(({ pubkeyHex }) => pubkeyHex as PubkeyType);
  const generation = await MetaGroupWrapperActions.keyGetCurrentGen(groupPk);
  const requestedAt = NetworkTime.now();
  const requests = await buildRequests(groupPk, secretKey, removed, withMessages);
  if (!(await sendAll(groupPk, requests))) return RunJobResult.RetryJobIfPossible;
  noteShutOut(groupPk, removed);
  // Fetch what other admins have changed in the meantime. They may have added a member again, who then stays.
  await pollGroupNow(groupPk);
  const stillMarked = await MetaGroupWrapperActions.memberGetAllPendingRemovals(groupPk);
  const leaving = removed.filter(id => stillMarked.some(({ pubkeyHex }) => pubkeyHex === id));
  // If another admin has changed the key, the members may have received it before we revoked their access.
  // They ignore a notice with the number of an older key, so send another one.
  const hasNewKey = (await MetaGroupWrapperActions.keyGetCurrentGen(groupPk)) > generation;
  if (hasNewKey && leaving.length > 0) {
    const notice = await buildNotice(groupPk, secretKey, leaving);
    if (!(await sendAll(groupPk, [notice]))) return RunJobResult.RetryJobIfPossible;
  }
  await MetaGroupWrapperActions.memberEraseAndRekey(groupPk, leaving);
  // Upload the new key now: until then, removed members can read new messages.
  const isPushed = await pushOrKeep({ groupPk });
  if (!isPushed) await GroupSync.queueNewJobIfNeeded(groupPk);
  await deleteMessagesOf(groupPk, secretKey, withMessages, requestedAt).catch(error => {
    log.warn('could not delete the messages of removed members:', error);
  });
  await refreshGroupDetailsFromWrapper({ groupPk });
  return RunJobResult.Success;
}

/**
 * Revokes people's access again and sends them another notice of their removal. Call it if another admin has
 * removed them while we were inviting them. Our invitation has restored their access, and they ignore a notice
 * that is older than it.
 */
export async function removeAgain(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  removed: PubkeyType[],
): Promise<void> {
  if (removed.length === 0) return;
  const requests = await buildRequests(groupPk, secretKey, removed, []);
  const isSent = await sendAll(groupPk, requests, { timeoutMs: networkTimings.actionPatience });
  noteShutOut(groupPk, removed);
  if (!isSent) {
    log.warn('could not notify removed people whom we had invited at the same time');
  }
}

/** Sends the requests to the group's swarm. Resolves to true if all of them have succeeded. */
async function sendAll(
  ...[groupPk, requests, options]: Parameters<typeof sendSequence>
): Promise<boolean> {
  const results = await sendSequence(groupPk, requests, options);
  return results?.length === requests.length && results.every(({ code }) => code === 200);
}

function noteShutOut(groupPk: GroupPubkeyType, removed: PubkeyType[]): void {
  shutOut.set(groupPk, new Set([...(shutOut.get(groupPk) ?? []), ...removed]));
}

/** Restores the access of members whom another admin has invited again while we were removing them. */
export async function letReturnedMembersIn(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
): Promise<void> {
  const returned: PubkeyType[] = [];
  for (const id of shutOut.get(groupPk) ?? []) {
    const member = await MetaGroupWrapperActions.memberGet(groupPk, id);
    if (member && !isBeingRemoved(member)) returned.push(id as PubkeyType);
  }
  if (returned.length === 0) return;
  const { unrevokeSubRequest } = await getPendingRevokeParams({
    groupPk,
    secretKey,
    removed: [],
    withHistory: [],
    withoutHistory: returned,
  });
  if (!(await pushOrKeep({ groupPk, unrevokeSubRequest }))) return;
  for (const id of returned) shutOut.get(groupPk)?.delete(id);
}

async function buildRequests(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  removed: PubkeyType[],
  withMessages: PubkeyType[],
) {
  const notice = await buildNotice(groupPk, secretKey, removed);
  const { revokeSubRequest } = await getPendingRevokeParams({
    groupPk,
    secretKey,
    removed,
    withHistory: [],
    withoutHistory: [],
  });
  const deletions = await buildDeletion(groupPk, secretKey, withMessages);
  return [notice, ...(revokeSubRequest ? [revokeSubRequest] : []), ...deletions];
}

/** Builds the request that tells all members to delete what these senders have written until now. */
async function buildDeletion(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  senders: PubkeyType[],
) {
  if (senders.length === 0) return [];
  const deletion = new GroupUpdateDeleteMemberContentMessage({
    createAtNetworkTimestamp: NetworkTime.now(),
    dbMessageIdentifier: uuidV4(),
    expirationType: 'unknown',
    expireTimer: 0,
    groupPk,
    memberVessaIds: senders,
    messageHashes: [],
    secretKey,
    sodium: await getSodiumRenderer(),
  });
  return StoreGroupRequestFactory.makeGroupMessageSubRequest([deletion], {
    authData: null,
    secretKey,
  });
}

/** Builds the request that stores a notice for the removed members. They can read it without access. */
async function buildNotice(groupPk: GroupPubkeyType, secretKey: Uint8Array, removed: PubkeyType[]) {
  return new StoreGroupRevokedRetrievableSubRequest({
    encryptedData: await encryptKickedMessages(groupPk, secretKey, removed),
    groupPk,
    secretKey,
    ttlMs: TTL_DEFAULT.CONFIG_MESSAGE,
    getNow: NetworkTime.now,
  });
}

/**
 * Encrypts the messages that tell members of their removal. Each member can decrypt only their own message.
 * Each message contains the number of the group's current key.
 */
async function encryptKickedMessages(
  groupPk: GroupPubkeyType,
  ed25519SecretKey: Uint8Array,
  removed: PubkeyType[],
): Promise<Uint8Array> {
  const generation = await MetaGroupWrapperActions.keyGetCurrentGen(groupPk);
  const recipients = removed.map(id => fromHexToArray(id.slice(2)));
  return MultiEncryptWrapperActions.multiEncrypt({
    messages: recipients.map(key => Uint8Array.of(...key, ...stringToUint8Array(`${generation}`))),
    recipients,
    ed25519SecretKey,
    domain: 'VessaGroupKickedMessage',
  });
}

/**
 * Deletes the messages of removed members from the swarm and on this device. The other devices have received a
 * request to delete them, which was built at `requestedAt`.
 */
async function deleteMessagesOf(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  senders: PubkeyType[],
  requestedAt: number,
): Promise<void> {
  const conversation = ConvoHub.use().get(groupPk);
  if (senders.length === 0 || !conversation) return;
  const messages = await StoredMessages.findAllMessageFromSendersInConversation({
    groupPk,
    toRemove: senders,
    signatureTimestamp: NetworkTime.now(),
  });
  // The members could still write until their access was revoked. The first request does not cover these
  // messages, so send another one.
  if (messages.some(message => (message.getSentAt() ?? 0) >= requestedAt)) {
    const isSent = await sendAll(groupPk, await buildDeletion(groupPk, secretKey, senders));
    if (!isSent) log.warn('the request to delete their latest messages was not sent');
  }
  if (!(await deleteMessagesFromSwarmOnly(conversation, messages))) return;
  await deleteOrMarkAsDeletedMessages({
    conversation,
    messages,
    deletionType: 'markDeletedGlobally',
    actionContextIsUI: false,
  });
}
