/** The steps that are the same for received invitations and promotions. */
import type { UserGroup } from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { CONVERSATION_PRIORITIES } from '../../../../shared/conversation_records';
import { tell } from '../../../../shared/events';
import type { GroupPubkeyType, PubkeyType } from '../../../../shared/pub_key';
import { DURATION } from '../../../../util/constants';
import { toSeconds } from '../../../../util/timestamp';
import { UserGroupsWrapperActions } from '../../../../webworker/wrappers/user_groups';
import { VessaUtilConvoInfoVolatile } from '../../../config_sync/mirrors/convo_info_volatile';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../../../conversations/clear';
import { ConvoHub } from '../../../conversations/registry';
import { readPastTime } from '../../../receiving/content/drop_rules';

/**
 * An invitation still counts if we deleted the group up to this long after it was sent. The device that
 * deleted the group may not have received the invitation yet.
 */
const TOLERANCE = 5 * DURATION.SECONDS;

export interface Arrival {
  groupPk: GroupPubkeyType;
  groupName: string;
  /** The person who invites or promotes us. */
  author: PubkeyType;
  /** In milliseconds. */
  sentAt: number;
}

export async function showConversation({
  groupPk,
  groupName,
  author,
  sentAt,
}: Arrival): Promise<void> {
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  convo.noteActivity(sentAt);
  await convo.setOriginConversationID(author, false);
  if (groupName && !convo.getRealVessaUsername()) convo.setNonPrivateNameNoCommit(groupName);
}

/** Returns true if we have left the group, or were removed from it, after this invitation. */
export async function isOutdated({ groupPk, sentAt }: Arrival): Promise<boolean> {
  const known = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!known) {
    const erasedAt = readPastTime(await UserGroupsWrapperActions.getGroupErasedAt(groupPk));
    return sentAt < erasedAt - TOLERANCE;
  }
  const isOver = known.kicked || known.destroyed;
  return isOver && toSeconds(sentAt) <= known.joinedAtSeconds;
}

/**
 * Builds the group's entry in our configuration, without saving it. If we had been removed from the group,
 * the user has to accept the invitation again, unless a contact has sent it.
 */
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
  // An admin may have promoted us without knowing that we had left the group. Then ask the user before
  // joining it again.
  const hasLeft = !known && (await UserGroupsWrapperActions.getGroupErasedAt(groupPk)) > 0;
  const mustAsk = !isInviterApproved || (hasLeft && Boolean(groupSecretKey));
  const invitePending = mustAsk && (wasKicked || group.invitePending);
  const convo = ConvoHub.use().get(groupPk);
  const isJoining = !invitePending && (!known || wasKicked || known.invitePending);
  if (isJoining) convo?.setLastJoinedTimestamp(invitedAtSeconds * DURATION.SECONDS);
  if (invitePending || !mustAsk) await convo?.setIsApproved(!invitePending);
  return {
    group: {
      ...group,
      // If the invitation contains no name, keep the known one, since we send it with our own invitations.
      name: groupName || group.name,
      secretKey: groupSecretKey?.length ? groupSecretKey : group.secretKey,
      // The time of the invitation. Removals from before it are ignored.
      joinedAtSeconds: Math.max(group.joinedAtSeconds, invitedAtSeconds),
      invitePending,
    },
    wasKicked,
  };
}

/**
 * Marks the group as unread, and tells the screens if the user still has to accept the invitation. If we had been
 * removed from the group, deletes its old messages.
 */
export async function announceConversation(
  groupPk: GroupPubkeyType,
  wasKicked: boolean,
): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await convo.markAsUnread(true, false);
  await convo.commit();
  if (!convo.isApproved()) tell('messageRequestArrived');
  await VessaUtilConvoInfoVolatile.insertConvoFromDBIntoWrapperAndRefresh(groupPk);
  if (wasKicked) await deleteAllMessagesByConvoIdNoConfirmation(groupPk);
}
