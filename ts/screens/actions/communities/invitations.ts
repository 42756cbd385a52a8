/** How others come into a community: by its address, or by an invitation of ours. */
import { VessaUtilUserGroups } from '../../../messaging/config_sync/mirrors/user_groups';
import { useIsPublic } from '../../../store/conversations/hooks';
import { updateInviteContactModal } from '../../../store/dialogs/slice';
import { getAppDispatch } from '../../../store/hooks';
import { log } from '../../../util/logger';
import { copyBodyToClipboard } from '../messages';

export function useShowCopyCommunityUrlCb(conversationId: string | undefined): (() => void) | null {
  const isPublic = useIsPublic(conversationId);
  if (!conversationId || !isPublic) return null;
  return () => void copyCommunityUrl(conversationId);
}

export function useShowInviteContactToCommunity(
  conversationId: string | undefined,
): (() => void) | null {
  const dispatch = getAppDispatch();
  const isPublic = useIsPublic(conversationId);
  if (!conversationId || !isPublic) return null;
  return () => dispatch(updateInviteContactModal({ conversationId }));
}

async function copyCommunityUrl(conversationId: string): Promise<void> {
  const community = await VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId);
  if (!community) log.warn('the community to copy was not found in the configuration');
  copyBodyToClipboard(community?.fullUrlWithPubkey);
}
