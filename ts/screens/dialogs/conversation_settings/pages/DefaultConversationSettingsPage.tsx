/** The rows in the settings of each kind of conversation. Actions that aren't offered have no row. */
import {
  useIsGroupV2,
  useIsKickedFromGroup,
  useWeAreAdmin,
  useWeAreCommunityAdminOrModerator,
} from '../../../../store/conversations/group_hooks';
import { useIsPrivate, useIsPublic } from '../../../../store/conversations/hooks';
import { SpacerSM } from '../../../../ui/layout/Spacer';
import { PanelLabelWithDescription } from '../../../../ui/panel_rows/PanelButton';
import type { ConversationActionName } from '../../../actions/conversation_actions';
import { ConversationSettingsHeader } from '../header/ConversationSettingsHeader';
import { ActionRows } from './ActionRows';

/**
 * Rows appear in the order of these lists. `satisfies` checks the names against
 * ConversationActionName while keeping the exact keys, so a misspelt key is a type error. The
 * lists may name actions that don't apply to the conversation, since ActionRows leaves out those
 * without a callback; this is why a single destructive list can serve private chats, communities
 * and groups alike.
 */
const ROWS = {
  private: [
    'copyAccountId',
    'disappearingMessages',
    'pin',
    'notifications',
    'showAttachments',
    'showNoteToSelf',
  ],
  community: ['copyCommunityUrl', 'pin', 'notifications', 'inviteToCommunity', 'showAttachments'],
  communityModerators: ['banUser', 'unbanUser', 'addAdmins', 'removeAdmins'],
  group: ['disappearingMessages', 'pin', 'notifications', 'showGroupMembers', 'showAttachments'],
  groupAdmins: ['inviteToGroup', 'manageGroupMembers', 'disappearingMessagesAsAdmin'],
  destructive: [
    'blockOrUnblock',
    'hideNoteToSelf',
    'clearMessages',
    'deletePrivateConversation',
    'deleteContact',
    'leaveGroup',
    'deleteGroupForEverybody',
    'deleteDestroyedOrKickedGroup',
    'leaveCommunity',
  ],
} satisfies Record<string, ConversationActionName[]>;

interface OfConversation {
  conversationId: string;
}

/** The content of the first page. Empty for legacy groups, which are read-only. */
export function DefaultConversationSettingsPage(convo: OfConversation) {
  // These hooks stand before the early return because React needs the same hooks in the same order
  // on every render.
  const isPrivate = useIsPrivate(convo.conversationId);
  const isPublic = useIsPublic(convo.conversationId);
  const isGroupV2 = useIsGroupV2(convo.conversationId);
  // Returning here also skips the header and the destructive rows, not just the rows for one kind
  // of conversation.
  if (!isPrivate && !isPublic && !isGroupV2) return null;
  return (
    <>
      <ConversationSettingsHeader {...convo} />
      {isPrivate && <ActionRows {...convo} actions={ROWS.private} />}
      {isPublic && <CommunityRows {...convo} />}
      {isGroupV2 && <GroupRows {...convo} />}
      <SpacerSM />
      <ActionRows {...convo} actions={ROWS.destructive} isDestructive />
    </>
  );
}

function CommunityRows(convo: OfConversation) {
  // The moderators' rows come on top of the general ones and don't replace them.
  const mayModerate = useWeAreCommunityAdminOrModerator(convo.conversationId);
  return (
    <>
      <ActionRows {...convo} actions={ROWS.community} />
      {mayModerate && (
        <>
          <SpacerSM />
          <PanelLabelWithDescription title={{ token: 'adminSettings' }} />
          <ActionRows {...convo} actions={ROWS.communityModerators} />
        </>
      )}
    </>
  );
}

function GroupRows(convo: OfConversation) {
  // The two flags are tested separately. A member who isn't an admin gets the general rows, an
  // admin gets both lists, and someone who was kicked loses the general rows. The destructive rows
  // are drawn by the parent and don't depend on either flag here.
  const isKicked = useIsKickedFromGroup(convo.conversationId);
  const weAreAdmin = useWeAreAdmin(convo.conversationId);
  return (
    <>
      {!isKicked && <ActionRows {...convo} actions={ROWS.group} />}
      {weAreAdmin && (
        <>
          <PanelLabelWithDescription title={{ token: 'adminSettings' }} />
          <ActionRows {...convo} actions={ROWS.groupAdmins} />
        </>
      )}
    </>
  );
}
