/** Invites or promotes one member. The result is saved in the group's list of members. */
import { UserUtils } from '../../identity/user';
import { isNetworkOnline } from '../../network/onions/network_status';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { SnodeGroupSignature } from '../../network/storage/signature/snode_group_signature';
import { SnodeAPIRevoke } from '../../network/storage/snode_api_revoke';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeoutWithAbort } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { announcePromotion } from '../groups/announce_promotion';
import { debounceFailedStateForMember } from '../groups/failed_invites';
import { refreshGroupDetailsFromWrapper } from '../groups/loaded_groups';
import { isBeingRemoved } from '../groups/member_status';
import { pollGroupIfNeeded } from '../groups/poll_group';
import {
  GroupUpdateInviteMessage,
  GroupUpdatePromoteMessage,
} from '../sending/content/group_updates';
import { toRawMessage } from '../sending/content/raw_message';
import { MessageSender } from '../sending/message_sender';
import { GroupSync } from './group_sync';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { removeAgain } from './remove_members_and_renew_key';
import { runners } from './runner';

/**
 * Applies separately to the push to the swarm and to the sending of the message.
 */
const REQUEST_TIMEOUT = 10 * DURATION.SECONDS;

/**
 * Serves both as the argument of `addJob` and as the part of the job that is stored, so `run` has
 * to manage with these values after a restart.
 */
interface Invitation {
  groupPk: GroupPubkeyType;
  member: PubkeyType;
  inviteAsAdmin: boolean;
  /** The time, in milliseconds, of the notice about a promotion. If undefined, the group gets no notice. */
  announcedAs?: number;
}

/**
 * Restores the member's access, sends the message and then records how that went. The member may
 * be removed at any point by another admin, so the list of members is read again after each slow
 * step instead of being kept in a variable.
 */
class GroupInviteJob extends PersistedJob<JobRecord & Invitation> {
  constructor({ groupPk, member, inviteAsAdmin, announcedAs, ...input }: JobInput & Invitation) {
    const constants = {
      jobType: 'GroupInviteJobType',
      delayBetweenRetries: 10 * DURATION.SECONDS,
      maxAttempts: 1,
      firstDelay: 10 * DURATION.SECONDS,
    };
    super(makeJobRecord(input, { member, groupPk, inviteAsAdmin, announcedAs }, constants));
  }

  /**
   * Allows one waiting job for each pair of group and member. The same person can still have jobs
   * for two groups at once.
   */
  addJobCheck(waiting: Array<JobRecord & Invitation>) {
    const { groupPk, member } = this.persistedData;
    const isPresent = waiting.some(other => other.groupPk === groupPk && other.member === member);
    return isPresent ? 'skipAddSameJobPresent' : null;
  }

  getJobTimeoutMs = () => 15 * DURATION.SECONDS;

  protected async run(): Promise<RunJobResult> {
    const { groupPk, member, inviteAsAdmin, announcedAs } = this.persistedData;
    // Poll the group first, because another admin may have removed the member while this job was waiting.
    await pollGroupIfNeeded(groupPk);
    const group = UserGroupsWrapperActions.getCachedGroup(groupPk);
    // Only an admin has the secret key, and an empty key counts as none. Waiting would not change
    // this, so the job fails for good.
    if (!group?.secretKey?.length || !group.name) {
      log.warn(`GroupInviteJob: ${ed25519Str(groupPk)} has no name, or we are not an admin`);
      return RunJobResult.PermanentFailure;
    }
    if (UserUtils.isUsFromCache(member)) return RunJobResult.Success;
    // Stays true unless every step below succeeds. An error does not end the job at once, because
    // what to do about it depends on whether the member is still in the group and whether we are
    // online.
    let failed = true;
    try {
      const record = await MetaGroupWrapperActions.memberGet(groupPk, member);
      // If the application ended before `addJob` could mark the member as promoted, do that now.
      const isPlanned =
        !inviteAsAdmin || !record || isBeingRemoved(record) || record.nominatedAdmin;
      // Reached only for a promotion of a member who is in the list, is not being removed and is
      // not yet nominated as admin. A missing or removed member is left to `letIntoSwarm`, which
      // throws.
      if (!isPlanned) await markAsPlanned(this.persistedData);
      // Has to come before the message: a member who reacts to the message while the access is
      // still revoked could not read the group's swarm.
      await letIntoSwarm(this.persistedData, group.secretKey);
      await send(this.persistedData, group.name, group.secretKey);
      failed = false;
    } catch (error) {
      log.warn(`GroupInviteJob of ${ed25519Str(member)} failed with`, error);
    }
    // Checked after success and after failure alike. Without it, a member who was removed during
    // the requests could be shown as invited or failed.
    if (!(await isToBeInvited(groupPk, member))) {
      log.info(`GroupInviteJob: ${ed25519Str(member)} was removed meanwhile`);
      // The swarm has just given this member access again, which undoes part of the removal, so
      // the removal is repeated.
      if (!failed) await removeAgain(groupPk, group.secretKey, [member]);
      return RunJobResult.Success;
    }
    // Being offline says nothing about the member, so this returns before a failure is recorded
    // and leaves the job for another attempt.
    if (failed && !isNetworkOnline()) return RunJobResult.RetryJobIfPossible;
    // An error here is only logged, so that the notice, the refresh and the saving below still
    // take place.
    await recordOutcome(this.persistedData, failed).catch(error => {
      log.warn('GroupInviteJob: could not save the result:', error);
    });
    // The time comes from the stored job and not from the clock, so it does not depend on when the
    // job runs.
    if (!failed && announcedAs) {
      await announcePromotion({ groupPk, member, secretKey: group.secretKey, sentAt: announcedAs });
    }
    // Called after a success too, with `failed` as false.
    debounceFailedStateForMember(groupPk, member, failed);
    await refreshGroupDetailsFromWrapper({ groupPk });
    // `recordOutcome` changes the group's state only in the wrapper. Without this line the result
    // would be lost at a restart.
    await saveDumpsToDb(groupPk);
    // Also returned if the sending failed while we were online. That failure is now part of the
    // member's state, and the job itself is finished.
    return RunJobResult.Success;
  }
}

export const GroupInvite = {
  GroupInviteJob,
  debounceFailedStateForMember,
  /**
   * Queues an invitation or promotion. Stores it in the list of members before the job starts, so that the
   * screens show it at once.
   */
  async addJob(invitation: Invitation): Promise<void> {
    const { groupPk, member } = invitation;
    // We can't invite ourselves. `run` makes the same check for jobs that did not come through
    // here.
    if (UserUtils.isUsFromCache(member)) return;
    // Due immediately, without the first delay of 10 seconds.
    const job = new GroupInviteJob({ ...invitation, nextAttemptTimestamp: Date.now() });
    // The job may already be stored when this callback runs. If the application ends in between,
    // `run` makes up for a missing mark of a promotion.
    await runners.groupInviteJobRunner.addPreparedJob(job, async () => {
      await markAsPlanned(invitation);
      // Not awaited, because queuing the job does not depend on the screens.
      void refreshGroupDetailsFromWrapper({ groupPk });
    });
  },
};

/**
 * Sets the state that the member has until the result is known. `addJob` uses it when the job is
 * queued, and `run` again if a promotion was not marked.
 */
async function markAsPlanned({ groupPk, member, inviteAsAdmin }: Invitation): Promise<void> {
  if (inviteAsAdmin) await MetaGroupWrapperActions.memberSetPromoted(groupPk, member);
  else await MetaGroupWrapperActions.memberSetInviteNotSent(groupPk, member);
  // Saved at once, so that the planned invitation is still visible after a restart.
  await saveDumpsToDb(groupPk);
}

export async function scheduleGroupInviteJobs(
  groupPk: GroupPubkeyType,
  withHistory: PubkeyType[],
  withoutHistory: PubkeyType[],
  inviteAsAdmin: boolean,
): Promise<void> {
  // The set drops repeated members: the lists [A, B] and [B, C] lead to three jobs, for A, B and
  // C. Both lists are treated alike here. What differs between their members is read later from
  // each member's record.
  for (const member of new Set([...withHistory, ...withoutHistory])) {
    // Waits for each job to be queued, not for it to run, so the jobs are added in the order of
    // the lists.
    await GroupInvite.addJob({ groupPk, member, inviteAsAdmin });
  }
}

/** Restores the member's access to the swarm, which an earlier removal may have revoked. */
async function letIntoSwarm({ groupPk, member }: Invitation, secretKey: Uint8Array): Promise<void> {
  const record = await MetaGroupWrapperActions.memberGet(groupPk, member);
  // Both errors end in the `catch` of `run`, which then finds that the member is not to be invited
  // and stops without recording a failure.
  if (!record) throw new Error('Member should have been added before GroupInviteJob was run()');
  if (isBeingRemoved(record)) throw new Error('the member was removed again');
  // Generates extra keys only for a member whose record asks for them. For the others, null is
  // passed on.
  const encryptedSupplementKeys = record.supplement
    ? await MetaGroupWrapperActions.generateSupplementKeys(groupPk, [member])
    : null;
  const tokenToRevokeHex = await MetaGroupWrapperActions.swarmSubAccountToken(groupPk, member);
  // The list of revocations is empty, so this request only gives access back, and only to this
  // member.
  const { unrevokeSubRequest } = await SnodeAPIRevoke.getRevokeSubaccountParams(
    groupPk,
    secretKey,
    {
      revokeChanges: [],
      unrevokeChanges: [{ action: 'unrevoke_subaccount', tokenToRevokeHex }],
    },
  );
  // Access and extra keys travel in one push together with pending changes of the group, so one
  // result covers them all.
  const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({
    groupPk,
    unrevokeSubRequest,
    supplementalKeysSubRequest: StoreGroupRequestFactory.makeStoreGroupKeysSubRequest({
      group: { pubkeyHex: groupPk, secretKey },
      encryptedSupplementKeys,
    }),
    timeoutMs: REQUEST_TIMEOUT,
  });
  void refreshGroupDetailsFromWrapper({ groupPk });
  if (result !== RunJobResult.Success) {
    // Saves before throwing, because `run` returns without saving if we turn out to be offline.
    await saveDumpsToDb(groupPk);
    throw new Error('GroupInviteJob: SubaccountUnrevokeSubRequest push() did not return success');
  }
}

async function send(
  { groupPk, member, inviteAsAdmin }: Invitation,
  groupName: string,
  secretKey: Uint8Array,
): Promise<void> {
  // Both kinds of message are built from the same data. `inviteAsAdmin` alone decides which one
  // the member gets.
  const rights = { groupPk, member, groupName, secretKey };
  const message = inviteAsAdmin
    ? new GroupUpdatePromoteMessage(await SnodeGroupSignature.getGroupPromoteMessage(rights))
    : new GroupUpdateInviteMessage(await SnodeGroupSignature.getGroupInviteMessage(rights));
  const controller = new AbortController();
  // Addressed to the member and not to the group, since someone who is only being invited does not
  // read the group's swarm yet.
  const sending = MessageSender.sendSingleMessage({
    message: toRawMessage(PubKey.cast(member), message, SnodeNamespaces.Default),
    abortSignal: controller.signal,
  });
  // After 10 seconds the controller aborts the sending and the error reaches `run`, which treats
  // it like any other failure.
  await timeoutWithAbort(sending, REQUEST_TIMEOUT, controller);
}

/**
 * Saves whether the invitation or promotion could be sent. Does nothing if the member has already accepted it
 * or is being removed.
 */
async function recordOutcome(
  { groupPk, member, inviteAsAdmin }: Invitation,
  failed: boolean,
): Promise<void> {
  // Reads the record again, because the member may have answered while the message was being sent.
  const record = await MetaGroupWrapperActions.memberGet(groupPk, member);
  if (!record || isBeingRemoved(record) || record.memberStatus.endsWith('_ACCEPTED')) return;
  if (inviteAsAdmin) {
    // Picks the name of the wrapper's method, which the next line calls. This `record` hides the
    // outer one inside the block.
    const record = failed ? 'memberSetPromotionFailed' : 'memberSetPromotionSent';
    await MetaGroupWrapperActions[record](groupPk, member);
  } else if (!record.nominatedAdmin) {
    // Skipped for a member who has been nominated as admin in the meantime, because the result of
    // the older invitation would otherwise replace the state of the promotion.
    const record = failed ? 'memberSetInviteFailed' : 'memberSetInviteSent';
    await MetaGroupWrapperActions[record](groupPk, member);
  }
}

/**
 * A member without a record counts as removed, just like one whose removal is still in progress.
 */
async function isToBeInvited(groupPk: GroupPubkeyType, member: PubkeyType): Promise<boolean> {
  const record = await MetaGroupWrapperActions.memberGet(groupPk, member);
  return Boolean(record && !isBeingRemoved(record));
}
