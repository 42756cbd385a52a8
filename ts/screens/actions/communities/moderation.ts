/** Actions of a community's admins and moderators on its members. */
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import { PubKey } from '../../../shared/pub_key';
import {
  useWeAreAdmin,
  useWeAreCommunityAdminOrModerator,
  useWeAreLastAdmin,
} from '../../../store/conversations/group_hooks';
import {
  useConversationUsernameWithFallback,
  useIsPublic,
} from '../../../store/conversations/hooks';
import {
  updateAddModeratorsModal,
  updateBanOrUnbanUserModal,
  updateRemoveModeratorsModal,
} from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { log } from '../../../util/logger';
import { confirmFirst } from '../confirm';
import { addAdmins, removeAdmins } from './change_admins';

/**
 * May be undefined, because hooks can't be called conditionally: callers pass what they have, and
 * the hooks below return null if an id is missing.
 */
type Id = string | undefined;

interface OfSender {
  conversationId: Id;
  senderId: Id;
}

/**
 * Null means that the action isn't offered. Here and for removal, being a moderator is not enough:
 * only admins may change who moderates.
 */
export function useAddModeratorsCb(conversationId: Id): (() => void) | null {
  const dispatch = useAppDispatch();
  const weAreAdmin = useWeAreCommunityAdmin(conversationId);
  if (!conversationId || !weAreAdmin) return null;
  return () => dispatch(updateAddModeratorsModal({ conversationId }));
}

export function useRemoveModeratorsCb(conversationId: Id): (() => void) | null {
  const dispatch = useAppDispatch();
  const weAreAdmin = useWeAreCommunityAdmin(conversationId);
  if (!conversationId || !weAreAdmin) return null;
  return () => dispatch(updateRemoveModeratorsModal({ conversationId }));
}

/**
 * Returns a function that opens the dialog for banning a member. Without `pubkey`, the dialog asks whom to
 * ban.
 */
export const useBanUserCb = (conversationId: Id, pubkey?: string) =>
  useBanOrUnban('ban', conversationId, pubkey);
export const useUnbanUserCb = (conversationId: Id, pubkey?: string) =>
  useBanOrUnban('unban', conversationId, pubkey);

/**
 * Shared by banning and unbanning. Unlike the changes of admins, this is open to moderators too.
 * The returned function opens the dialog and bans nobody itself.
 */
function useBanOrUnban(banType: 'ban' | 'unban', conversationId: Id, pubkey?: string) {
  const dispatch = useAppDispatch();
  const mayBan = useWeAreCommunityAdminOrModerator(conversationId);
  if (!conversationId || !mayBan) return null;
  return () => dispatch(updateBanOrUnbanUserModal({ banType, conversationId, pubkey }));
}

/**
 * Acts at once on the click, without a dialog. The notice with the result comes from `addAdmins`.
 */
export function useAddSenderAsCommunityAdmin(sender: OfSender): (() => void) | null {
  return useChangeOfSender(sender, addAdmins);
}

/** Asks first if we would remove ourselves: only another admin can undo that. */
export function useRemoveSenderFromCommunityAdmin(sender: OfSender): (() => void) | null {
  const { conversationId, senderId } = sender;
  // Already null if an id is missing or we are not an admin of this community, so the checks below
  // only decide whether to ask first.
  const remove = useChangeOfSender(sender, removeAdmins);
  // Being the last admin does not prevent the removal. It only adds a warning with the community's
  // name to the question.
  const isOnlyAdmin = useWeAreLastAdmin(conversationId);
  const community = useConversationUsernameWithFallback(true, conversationId);
  // Removing somebody else needs no question, so the plain function is returned. A null passes
  // through here as well.
  if (!remove || !senderId || !isUsAnyTolvanFromCache(senderId)) return remove;
  return () =>
    confirmFirst({
      title: { token: 'adminRemoveAsAdmin' },
      i18nMessage: isOnlyAdmin ? { token: 'groupOnlyAdmin', group_name: community } : undefined,
      okText: { token: 'remove' },
      conversationId,
      onClickOk: remove,
    });
}

/**
 * `change` is either function of change_admins, since both take the conversation and a list of
 * people. The list always holds just the sender.
 */
function useChangeOfSender({ conversationId, senderId }: OfSender, change: typeof addAdmins) {
  const weAreAdmin = useWeAreCommunityAdmin(conversationId);
  if (!conversationId || !senderId || !weAreAdmin) return null;
  return () =>
    void change(conversationId, [PubKey.cast(senderId)]).catch(error => {
      // A refusal by the server doesn't get here: it resolves to false, and its notice has been
      // shown by then. This handles rejections, for example when the conversation is no longer
      // registered.
      log.error('the admins of a community were not changed:', error);
    });
}

/**
 * Checks the type as well as our role, so that being an admin of a conversation that isn't a
 * community doesn't offer these actions.
 */
function useWeAreCommunityAdmin(conversationId: Id): boolean {
  const isPublic = useIsPublic(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  return isPublic && weAreAdmin;
}
