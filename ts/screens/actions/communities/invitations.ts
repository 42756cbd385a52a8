/** Sharing the address of a community, inviting people to it, and joining one by invitation. */
import { tr } from '../../../localization/locale_tools';
import { parseOpenGroupV2 } from '../../../messaging/communities/addresses';
import { joinOpenGroupV2WithUIEvents } from '../../../messaging/communities/join';
import { VessaUtilUserGroups } from '../../../messaging/config_sync/mirrors/user_groups';
import { useIsPublic } from '../../../store/conversations/hooks';
import { updateInviteContactModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { log } from '../../../util/logger';
import { confirmFirst } from '../confirm';
import { copyBodyToClipboard } from '../messages';

/**
 * Returns null unless the conversation is a community. The address itself is not needed yet: it is
 * looked up on the click.
 */
export function useShowCopyCommunityUrlCb(conversationId: string | undefined): (() => void) | null {
  const isPublic = useIsPublic(conversationId);
  if (!conversationId || !isPublic) return null;
  return () => void copyCommunityUrl(conversationId);
}

export function useShowInviteContactToCommunity(
  conversationId: string | undefined,
): (() => void) | null {
  // Both hooks run before the early return, because React needs the same hooks in the same order
  // on each render.
  const dispatch = useAppDispatch();
  const isPublic = useIsPublic(conversationId);
  if (!conversationId || !isPublic) return null;
  // Only records in the store for which community the dialog is open. Nobody is invited by this
  // call itself.
  return () => dispatch(updateInviteContactModal({ conversationId }));
}

/** Asks the user before joining a community to which somebody has invited us. */
export function acceptOpenGroupInvitation(completeUrl: string, roomName: string | undefined): void {
  // Checked before the question, so that the user is never asked about an address that can't be
  // parsed. Such an invitation leaves only a line in the log.
  if (!parseOpenGroupV2(completeUrl)) {
    log.warn('Invalid opengroup url:', completeUrl);
    return;
  }
  // Returns at once, without waiting for the answer. A room name that is missing or empty is shown
  // as the word for "unknown".
  confirmFirst({
    title: { token: 'communityJoin' },
    i18nMessage: {
      token: 'communityJoinDescription',
      community_name: roomName || tr('unknown'),
    },
    okText: { token: 'join' },
    okTheme: undefined,
    // Joining starts only here, with the same address that was checked above.
    onClickOk: () => joinOpenGroupV2WithUIEvents(completeUrl, true),
  });
}

/**
 * Reads the address from the configuration at the time of the click, so the hook above can decide
 * from the conversation's type alone whether to offer the action.
 */
async function copyCommunityUrl(conversationId: string): Promise<void> {
  const community = await VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId);
  if (!community)
    log.warn('the address of a community was not copied: it is missing in the configuration');
  copyBodyToClipboard(community?.fullUrlWithPubkey);
}
