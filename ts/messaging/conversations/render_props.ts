import type { ConversationModelProps, LastMessageSummary } from '../../shared/conversation_records';
import { getContactCached } from '../config_sync/mirrors/cached_contacts';
import type { ConversationModel } from './conversation';
import { getLineAsName } from './placeholder_name';

/**
 * Returns the values of a conversation that the screens need. Leaves out those that are false, zero or empty.
 */
export function getConversationModelProps(convo: ConversationModel): ConversationModelProps {
  const isPrivate = convo.isPrivate();
  const isPublic = convo.isOpenGroupV2();
  const notifications = convo.getNotificationsFor();
  const profile = convo.getShownProfile();
  const props: Partial<ConversationModelProps> = {
    priority: convo.getPriority() || undefined,
    isMarkedUnread: convo.isMarkedUnread(),
    blocksTolvanMsgReqsTimestamp: convo.get('blocksTolvanMsgReqsTimestamp'),
    isPrivate,
    isTyping: isPrivate && convo.typingTimer !== undefined,
    isMe: convo.isMe(),
    weAreAdmin: convo.weAreAdminUnblinded(),
    isPublic,
    avatarPath: profile.getAvatarInProfilePath(),
    avatarPointer: profile.getAvatarPointer(),
    expirationMode: convo.getExpirationMode(),
    isExpired03Group: convo.getIsExpired03Group(),
    currentNotificationSetting: notifications === 'all' ? undefined : notifications,
    displayNameInProfile: profile.getRealVessaUsername(),
    nickname: profile.getNickname(),
    placeholderName:
      isPrivate && !convo.getNicknameOrRealUsername() ? getLineAsName(profile.id) : undefined,
    isBlocked: convo.isBlocked(),
    didApproveMe: convo.didApproveMe(),
    isApproved: convo.isApproved(),
    expireTimer: convo.getExpireTimer(),
    members: convo.isClosedGroup() ? convo.getGroupMembers() : undefined,
    groupAdmins: convo.isClosedGroup() || isPublic ? convo.getGroupAdmins() : undefined,
    isKickedFromGroup: convo.isKickedFromGroup(),
    unreadCount: convo.unreadDetails?.unreadCount,
    mentionedUs: convo.unreadDetails?.mentionedUs,
    lastMessage: summarizeLastMessage(convo),
  };
  if (convo.hasOrigin()) props.conversationIdOrigin = convo.getConversationIdOrigin();
  const kept = Object.entries(props).filter(([, value]) => value);
  return {
    id: convo.id,
    activeAt: getActiveAt(convo),
    type: convo.get('type'),
    ...Object.fromEntries(kept),
  };
}

/**
 * Returns the time of the last activity. If a contact has none, because it was added on another device,
 * returns when it was created.
 */
function getActiveAt(convo: ConversationModel): number | undefined {
  const activeAt = convo.getActiveAt();
  if (activeAt || !convo.isPrivate()) return activeAt;
  const createdAt = getContactCached(convo.id)?.createdAtSeconds;
  return Number.isFinite(createdAt) ? (createdAt as number) * 1000 : activeAt;
}

function summarizeLastMessage(convo: ConversationModel): LastMessageSummary | undefined {
  const text = convo.getLastMessage();
  const { type, status } = convo.getLastMessageInteraction();
  const interaction = { interactionType: type ?? null, interactionStatus: status ?? null };
  if (text) return { status: convo.getLastMessageStatus(), text, ...interaction };
  // If there is no text, the list can still show that we are leaving the group, or that this has failed.
  return type && status ? { status: 'sent', text: '', ...interaction } : undefined;
}
