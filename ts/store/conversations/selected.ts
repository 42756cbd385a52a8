/** Hooks for the open conversation. They return false, undefined or a default if none is open. */
import { tr } from '../../localization/locale_tools';
import { hasValidOutgoingRequestValues } from '../../messaging/conversations/message_requests';
import { ConvoHub } from '../../messaging/conversations/registry';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { useSubscriberCount } from '../communities/hooks';
import { getUserGroup } from '../groups/user_groups';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import { getConversationUsername, getShownName, refusesCommunityRequests } from './hooks';
import type { ReduxConversationType } from './lookup';

export const getSelectedConversationKey = (state: InboxState) =>
  state.conversations.selectedConversation;
export const getSelectedConversation = (state: InboxState) =>
  state.conversations.conversationLookup.get(state.conversations.selectedConversation);

export const useSelectedConversationKey = () => useAppSelector(getSelectedConversationKey);

function useSelectedProp<Result>(read: (convo: ReduxConversationType) => Result) {
  return useAppSelector(state => {
    const convo = getSelectedConversation(state);
    return convo && read(convo);
  });
}

export const useSelectedIsPrivate = () => Boolean(useSelectedProp(convo => convo.isPrivate));
export const useSelectedIsPublic = () => Boolean(useSelectedProp(convo => convo.isPublic));
export const useSelectedIsGroupOrCommunity = () =>
  Boolean(useSelectedProp(convo => convo.type !== ConversationTypeEnum.PRIVATE));
export const useSelectedIsGroupV2 = () =>
  Boolean(useSelectedProp(convo => convo.type === ConversationTypeEnum.GROUPV2));
export const useSelectedIsLegacyGroup = () => Boolean(useSelectedProp(isLegacyGroup));
export const useSelectedIsNoteToSelf = () => Boolean(useSelectedProp(convo => convo.isMe));
export const useSelectedIsPrivateFriend = () =>
  Boolean(useSelectedProp(convo => convo.isPrivate && convo.isApproved && convo.didApproveMe));
/** Returns true if the open conversation has ever had a message or other activity. */
export const useSelectedIsActive = () => Boolean(useSelectedProp(convo => convo.activeAt));
export const useSelectedExpireTimer = () => useSelectedProp(convo => convo.expireTimer);
export const useSelectedConversationDisappearingMode = () =>
  useSelectedProp(convo => convo.expirationMode);
export const useSelectedIsApproved = () => Boolean(useSelectedProp(convo => convo.isApproved));
export const useSelectedWeAreAdmin = () => Boolean(useSelectedProp(convo => convo.weAreAdmin));
export const useSelectedConversationIdOrigin = () =>
  useSelectedProp(convo => convo.conversationIdOrigin);
/** Returns false if the open conversation is empty. Returns true while more messages are being fetched. */
export const useSelectedHasMessages = () =>
  useAppSelector(
    ({ conversations }) =>
      conversations.messages.length > 0 || conversations.areMoreMessagesBeingFetched,
  );
export const useIsMessageSelectionMode = () =>
  useAppSelector(state => state.conversations.selectedMessageIds.length > 0);
/** Returns the number of members of the open group. Returns 0 for people and communities. */
export const useSelectedMembersCount = () =>
  useAppSelector(state => {
    const convo = getSelectedConversation(state);
    if (!convo || convo.isPrivate || convo.isPublic) return 0;
    if (PubKey.is03Pubkey(convo.id)) return state.groups.members[convo.id]?.length ?? 0;
    return convo.members?.length ?? 0;
  });
export const useSelectedSubscriberCount = () => useSubscriberCount(useSelectedConversationKey());

/** Returns the title of the open conversation. */
export function useSelectedNicknameOrProfileNameOrShortenedPubkey(): string {
  return useAppSelector(state => {
    const convo = getSelectedConversation(state);
    if (convo?.isMe) return tr('noteToSelf');
    if (convo?.isPrivate) return getShownName(state, convo.id);
    return getConversationUsername(state, convo?.id) || tr('unknown');
  });
}

export const useSelectedIsBlocked = () => Boolean(useSelectedProp(convo => convo.isBlocked));

export function getSelectedCanWrite(state: InboxState): boolean {
  const convo = getSelectedConversation(state);
  return Boolean(convo && canWriteTo(state, convo));
}

/**
 * Returns true if we can send messages to the conversation. That is possible even before the other side has
 * accepted us.
 */
export function canWriteTo(state: InboxState, convo: ReduxConversationType): boolean {
  const group = getUserGroup(state, convo.id);
  const room = convo.isPublic ? state.tolvanRoomInfo.rooms[convo.id] : undefined;
  return !(
    convo.isBlocked ||
    convo.isKickedFromGroup ||
    group?.kicked ||
    group?.destroyed ||
    room?.canWrite === false ||
    refusesCommunityRequests(convo) ||
    isLegacyGroup(convo)
  );
}

/** Returns true if the conversation accepts files. Contacts who haven't accepted us yet only get text. */
export function takesFiles({ isPrivate, isMe, didApproveMe }: ReduxConversationType): boolean {
  return !isPrivate || Boolean(isMe || didApproveMe);
}

/** Returns true if we can send files and voice notes. Contacts have to accept us first. */
function getSelectedCanAddAttachments(state: InboxState): boolean {
  const convo = getSelectedConversation(state);
  return !convo?.isBlocked && !(convo && hasValidOutgoingRequestValues(convo));
}

/**
 * Returns true if the user can react to messages. Returns false for contacts who haven't accepted us, and for
 * communities without reactions.
 */
export const useSelectedHasReactions = () =>
  Boolean(useSelectedProp(({ id }) => ConvoHub.use().get(id)?.hasReactions()));

export const useSelectedCanWrite = () => useAppSelector(getSelectedCanWrite);
export const useSelectedCanAddAttachments = () => useAppSelector(getSelectedCanAddAttachments);
export const useSelectedHasDisabledBlindedMsgRequests = () =>
  Boolean(useSelectedProp(refusesCommunityRequests));

function isLegacyGroup({ id, type }: ReduxConversationType): boolean {
  return type === ConversationTypeEnum.GROUP && PubKey.is05Pubkey(id);
}
