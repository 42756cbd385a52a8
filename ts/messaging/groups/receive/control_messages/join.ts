/** What invitations and promotions have in common: a group that appears, or comes back. */
import type { UserGroup } from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { UserUtils } from '../../../../identity/user';
import { CONVERSATION_PRIORITIES } from '../../../../shared/conversation_records';
import type { GroupPubkeyType, PubkeyType } from '../../../../shared/pub_key';
import { DURATION } from '../../../../util/constants';
import { UserGroupsWrapperActions } from '../../../../webworker/wrappers/user_groups';
import { VessaUtilConvoInfoVolatile } from '../../../config_sync/mirrors/convo_info_volatile';
import { saveDumpsToDb } from '../../../config_sync/save_dumps';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../../../conversations/clear';
import { ConvoHub } from '../../../conversations/registry';

/** An invitation that comes just before a group is deleted may not have been seen by the device that deletes. */
const TOLERANCE = 5 * DURATION.SECONDS;

export interface Arrival {
  groupPk: GroupPubkeyType;
  groupName: string;
  /** whoever invites or promotes us */
  author: PubkeyType;
  /** in milliseconds */
  sentAt: number;
}

export async function showConversation({
  groupPk,
  groupName,
  author,
  sentAt,
}: Arrival): Promise<void> {
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  convo.setActiveAt(sentAt);
  await convo.setOriginConversationID(author, false);
  if (groupName && !convo.getRealVessaUsername()) convo.setNonPrivateNameNoCommit(groupName);
}

/** An invitation that is read again brings nobody back into a group that they have left since. */
export async function isOutdated({ groupPk, sentAt }: Arrival): Promise<boolean> {
  const known = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!known) {
    const erasedAt = await UserGroupsWrapperActions.getGroupErasedAt(groupPk);
    return sentAt < erasedAt * DURATION.SECONDS - TOLERANCE;
  }
  const isOver = known.kicked || known.destroyed;
  return isOver && toSeconds(sentAt) <= known.joinedAtSeconds;
}

/** Not written yet. Of a group that we had to leave, the invitation counts like a first one. */
export async function getInitializedGroupObject(
  { groupPk, groupName, author, sentAt }: Arrival,
  groupSecretKey: Uint8Array | null,
): Promise<{ group: UserGroup; wasKicked: boolean }> {
  const known = await UserGroupsWrapperActions.getGroup(groupPk);
  const wasKicked = Boolean(known?.kicked);
  const invitedAtSeconds = toSeconds(sentAt);
  const group = known ?? {
    pubkeyHex: groupPk,
    name: groupName,
    authData: null,
    secretKey: null,
    priority: CONVERSATION_PRIORITIES.default,
    joinedAtSeconds: invitedAtSeconds,
    kicked: false,
    invitePending: true,
    destroyed: false,
    disappearingTimerSeconds: 0,
  };
  const isInviterApproved = Boolean(ConvoHub.use().get(author)?.isApproved());
  // who promotes us may not know yet that we have left
  const hasLeft = !known && (await UserGroupsWrapperActions.getGroupErasedAt(groupPk)) > 0;
  const mustAsk = !isInviterApproved || (hasLeft && Boolean(groupSecretKey));
  const invitePending = mustAsk && (wasKicked || group.invitePending);
  const convo = ConvoHub.use().get(groupPk);
  if (invitePending || !mustAsk) await convo?.setIsApproved(!invitePending);
  return {
    group: {
      ...group,
      // an admin with an empty entry here could invite nobody
      name: groupName || group.name,
      secretKey: groupSecretKey?.length ? groupSecretKey : group.secretKey,
      // by the network's clock: a removal is told from an outdated one by it
      joinedAtSeconds: Math.max(group.joinedAtSeconds, invitedAtSeconds),
      invitePending,
    },
    wasKicked,
  };
}

/** Without what was written before we had to leave. */
export async function announceConversation(
  groupPk: GroupPubkeyType,
  wasKicked: boolean,
): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await convo.markAsUnread(true, false);
  await convo.commit();
  await VessaUtilConvoInfoVolatile.insertConvoFromDBIntoWrapperAndRefresh(groupPk);
  if (wasKicked) await deleteAllMessagesByConvoIdNoConfirmation(groupPk);
}

const toSeconds = (timestamp: number) => Math.floor(timestamp / DURATION.SECONDS);

export const saveOurDumps = () => saveDumpsToDb(UserUtils.getOurPubKeyStrFromCache());
