/** Actions of a community's admins and moderators on its members. */
import { PubKey } from '../../../shared/pub_key';
import {
  useWeAreAdmin,
  useWeAreCommunityAdminOrModerator,
} from '../../../store/conversations/group_hooks';
import { useIsPublic } from '../../../store/conversations/hooks';
import {
  updateAddModeratorsModal,
  updateBanOrUnbanUserModal,
  updateRemoveModeratorsModal,
} from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { log } from '../../../util/logger';
import { addAdmins, removeAdmins } from './change_admins';

type Id = string | undefined;

interface OfSender {
  conversationId: Id;
  senderId: Id;
}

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

function useBanOrUnban(banType: 'ban' | 'unban', conversationId: Id, pubkey?: string) {
  const dispatch = useAppDispatch();
  const mayBan = useWeAreCommunityAdminOrModerator(conversationId);
  if (!conversationId || !mayBan) return null;
  return () => dispatch(updateBanOrUnbanUserModal({ banType, conversationId, pubkey }));
}

export function useAddSenderAsCommunityAdmin(sender: OfSender): (() => void) | null {
  return useChangeOfSender(sender, addAdmins);
}

export function useRemoveSenderFromCommunityAdmin(sender: OfSender): (() => void) | null {
  return useChangeOfSender(sender, removeAdmins);
}

function useChangeOfSender({ conversationId, senderId }: OfSender, change: typeof addAdmins) {
  const weAreAdmin = useWeAreCommunityAdmin(conversationId);
  if (!conversationId || !senderId || !weAreAdmin) return null;
  return () =>
    void change(conversationId, [PubKey.cast(senderId)]).catch(error => {
      log.error('the admins of a community were not changed:', error);
    });
}

function useWeAreCommunityAdmin(conversationId: Id): boolean {
  const isPublic = useIsPublic(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  return isPublic && weAreAdmin;
}
