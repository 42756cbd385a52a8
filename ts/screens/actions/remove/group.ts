/** Leaving and deleting groups. Only admins with the group's key can delete it for everybody. */
import {
  clearConversationInteractionState,
  saveConversationInteractionErrorAsMessage,
  updateConversationInteractionState,
} from '../../../messaging/conversations/interactions';
import { deleteGroup } from '../../../messaging/conversations/remove/group';
import { deleteLegacyGroup } from '../../../messaging/conversations/remove/legacy_group';
import { leaveGroup } from '../../../messaging/groups/leave_group';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import {
  useIsGroupDestroyed,
  useIsGroupV2,
  useIsKickedFromGroup,
  useIsLegacyGroup,
  useWeAreAdminWithKey,
  useWeAreLastAdmin,
} from '../../../store/conversations/group_hooks';
import {
  useConversationUsernameWithFallback,
  useIsIncomingRequest,
} from '../../../store/conversations/hooks';
import { prepareToClose } from '../../../store/dialogs/prepare_to_close';
import { updateConfirmModal } from '../../../store/dialogs/slice';
import { dispatch } from '../../../store/page_store';
import { log } from '../../../util/logger';
import { confirmFirst } from '../confirm';
import { runAction } from '../run_action';

type DeleteType = 'leave' | 'delete' | 'delete-local-only';

/**
 * Returns a function that asks before leaving a group, or before deleting it for everybody. Returns null if
 * we may not do that. The last admin can't leave: nobody could manage the group any more.
 */
export function useShowLeaveOrDeleteGroupCb(
  conversationId: string | undefined,
  deleteType: 'leave' | 'delete',
): (() => void) | null {
  const group = useGroupToRemove(conversationId);
  const canDelete = useWeAreAdminWithKey(conversationId);
  const isLastAdmin = useWeAreLastAdmin(conversationId);
  if (!group || group.isOver) return null;
  if (deleteType === 'delete' ? !canDelete : canDelete && isLastAdmin) return null;
  const { groupPk, groupName } = group;
  return () =>
    dispatchDeleteOrLeave({
      deleteType,
      groupPk,
      groupName,
      onClickOk: () => leaveOrDelete(deleteType, groupPk),
    });
}

/** Deletes our copy of a group that was destroyed or has removed us. Sends nothing to its members. */
export function useDeleteDestroyedOrKickedGroupCb(
  conversationId: string | undefined,
): (() => void) | null {
  const group = useGroupToRemove(conversationId);
  if (!group?.isOver) return null;
  const { groupPk, groupName } = group;
  return () =>
    dispatchDeleteOrLeave({
      deleteType: 'delete-local-only',
      groupPk,
      groupName,
      onClickOk: async () => {
        const closeSettings = prepareToClose('conversationSettingsModal');
        await forget(groupPk);
        closeSettings();
      },
    });
}

/** Deletes a legacy group without asking, since nobody can write in it any more. */
export function useDeleteLegacyGroupCb(conversationId: string | undefined): (() => void) | null {
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  if (!conversationId || !isLegacyGroup) return null;
  return () => void runAction(() => deleteLegacyGroup(conversationId));
}

/**
 * Returns the group's id, name and state. Returns null for pending invitations, which are declined instead.
 */
function useGroupToRemove(conversationId: string | undefined) {
  const isGroupV2 = useIsGroupV2(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  const isDestroyed = useIsGroupDestroyed(conversationId);
  const isKicked = useIsKickedFromGroup(conversationId);
  const groupName = useConversationUsernameWithFallback(true, conversationId);
  if (!isGroupV2 || isRequest || !PubKey.is03Pubkey(conversationId)) return null;
  return { groupPk: conversationId, groupName, isOver: isDestroyed || isKicked };
}

function dispatchDeleteOrLeave({
  deleteType,
  groupPk,
  groupName,
  onClickOk,
}: {
  deleteType: DeleteType;
  groupPk: GroupPubkeyType;
  groupName: string;
  onClickOk: () => Promise<void>;
}): void {
  const token = deleteType === 'leave' ? 'groupLeave' : 'groupDelete';
  const descriptions = {
    leave: 'groupLeaveDescription',
    delete: 'groupDeleteDescription',
    'delete-local-only': 'groupDeleteDescriptionMember',
  } as const;
  confirmFirst({
    title: { token },
    i18nMessage: { token: descriptions[deleteType], group_name: groupName },
    okText: { token },
    conversationId: groupPk,
    marksAsLoading: true,
    onClickOk,
  });
}

/**
 * Leaves a group or deletes it for everybody. This can take a while, so the chat list shows that it is
 * running, and whether it has failed.
 */
async function leaveOrDelete(
  deleteType: 'leave' | 'delete',
  groupPk: GroupPubkeyType,
): Promise<void> {
  dispatch(updateConfirmModal(null));
  const closeSettings = prepareToClose('conversationSettingsModal');
  const interaction = { conversationId: groupPk, type: 'leave' } as const;
  try {
    await updateConversationInteractionState({ ...interaction, status: 'start' });
    await leaveGroup(groupPk, deleteType === 'leave' ? 'leave' : 'destroy');
    await clearConversationInteractionState({ conversationId: groupPk });
  } catch (error) {
    log.warn('leaving or deleting a group failed:', error);
    await saveConversationInteractionErrorAsMessage({
      conversationId: groupPk,
      interactionType: 'leave',
    });
  } finally {
    closeSettings();
  }
}

function forget(groupPk: GroupPubkeyType): Promise<void> {
  return deleteGroup(groupPk, { deletionType: 'doNotKeep' });
}
