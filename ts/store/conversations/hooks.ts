/** Hooks for a conversation by its id. They return false, undefined or a default for an unknown id. */
import { shallowEqual } from 'react-redux';
import { tr } from '../../localization/locale_tools';
import type { TokenRecord } from '../../localization/tokens';
import {
  hasValidIncomingRequestValues,
  hasValidOutgoingRequestValues,
} from '../../messaging/conversations/message_requests';
import { TimerOptions } from '../../messaging/disappearing/timer_options';
import type { ConversationNotificationSettingType } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { isInvitePending } from '../groups/user_groups';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import { useOurPkStr } from '../user/selectors';
import type { ReduxConversationType } from './lookup';

type Id = string | undefined;

export const getConversationPropsById = (state: InboxState, id: Id) =>
  state.conversations.conversationLookup.get(id);

export const useConversationPropsById = (id: Id) =>
  useAppSelector(state => getConversationPropsById(state, id));

function useProp<Result>(id: Id, read: (convo: ReduxConversationType) => Result) {
  return useAppSelector(state => {
    const convo = getConversationPropsById(state, id);
    return convo && read(convo);
  });
}

export function getConversationUsername(state: InboxState, id: Id): string | undefined {
  const convo = getConversationPropsById(state, id);
  const groupName = PubKey.is03Pubkey(id) && state.groups.infos[id]?.name;
  return convo && (groupName || convo.nickname || convo.displayNameInProfile);
}

/** Returns the name that all screens and texts show for a person, group or community. */
export function getShownName(state: InboxState, id: string): string {
  return (
    getConversationUsername(state, id) ||
    getConversationPropsById(state, id)?.placeholderName ||
    PubKey.shorten(id)
  );
}

export const useConversationUsernameNoFallback = (id: Id) =>
  useAppSelector(state => getConversationUsername(state, id));

export function useConversationUsernameWithFallback(shortenPkFallback: boolean, id: Id): string {
  return useAppSelector(state => {
    if (!id) return tr('unknown');
    return shortenPkFallback ? getShownName(state, id) : getConversationUsername(state, id) || id;
  });
}

export const useOurConversationUsername = () =>
  useConversationUsernameWithFallback(true, useOurPkStr());

/** Returns true if we have accepted the conversation. */
export const useIsApproved = (id: Id) => Boolean(useProp(id, convo => convo.isApproved));

export const useNickname = (id: Id) => useProp(id, convo => convo.nickname);
export const useHasNickname = (id: Id) => Boolean(useNickname(id));
/** Returns the name that a contact has chosen. */
export const useConversationRealName = (id: Id) =>
  useProp(id, convo => (convo.isPrivate ? convo.displayNameInProfile : undefined));

/** Returns the names in the order of the ids. */
export const useConversationsNicknameRealNameOrShortenPubkey = (ids: string[]): string[] =>
  useAppSelector(
    state =>
      ids.map(id =>
        id === state.user.ourNumber || id === 'you' ? tr('you') : getShownName(state, id),
      ),
    shallowEqual,
  );

/**
 * Renders the component again when one of these people is renamed. Use it if the component shows a text into
 * which other code has inserted their names.
 */
export const useNewNamesOf = (ids: string[]): void => {
  useConversationsNicknameRealNameOrShortenPubkey(ids);
};

export const useIsMe = (id: Id) => useAppSelector(state => state.user.ourNumber === id);
export const useIsPrivate = (id: Id) => Boolean(useProp(id, convo => convo.isPrivate));
export const useIsPublic = (id: Id) => Boolean(useProp(id, convo => convo.isPublic));
export const useIsClosedGroup = (id: Id) =>
  Boolean(useProp(id, convo => !convo.isPrivate && !convo.isPublic));
export const useIsPrivateAndFriend = (id: Id) =>
  Boolean(useProp(id, convo => convo.isPrivate && convo.isApproved && convo.didApproveMe));

export const useIsBlocked = (id: Id) => Boolean(useProp(id, convo => convo.isBlocked));
export const useIsIncomingRequest = (id: Id) =>
  useAppSelector(state => getIsIncomingRequest(state, id));

export function getIsIncomingRequest(state: InboxState, id: Id): boolean {
  const convo = getConversationPropsById(state, id);
  if (!convo) return false;
  const invitePending = isInvitePending(state.userGroups.userGroups, id);
  return hasValidIncomingRequestValues({ ...convo, invitePending });
}

/** Returns true if we have sent a message request that isn't accepted yet. */
export const useIsOutgoingRequest = (id: Id) => Boolean(useProp(id, hasValidOutgoingRequestValues));

export const useHasDisabledBlindedMsgRequests = (id: Id) =>
  Boolean(useProp(id, refusesCommunityRequests));

/**
 * Returns true for a contact whom we know only by the blinded id of a community, and who doesn't accept
 * message requests from communities.
 */
export function refusesCommunityRequests(convo: ReduxConversationType): boolean {
  const { id, isPrivate, blocksTolvanMsgReqsTimestamp } = convo;
  return Boolean(isPrivate && PubKey.isBlinded(id) && blocksTolvanMsgReqsTimestamp);
}

export const useIsPinned = (id: Id) => Boolean(useProp(id, convo => (convo.priority ?? 0) > 0));
export const useIsHidden = (id: Id) => Boolean(useProp(id, convo => (convo.priority ?? 0) < 0));
export const useActiveAt = (id: Id) => useProp(id, convo => convo.activeAt);
export const useIsActive = (id: Id) => Boolean(useActiveAt(id));
export const useNotificationSetting = (id: Id): ConversationNotificationSettingType =>
  useProp(id, convo => convo.currentNotificationSetting) ?? 'all';
export function useDisappearingMessageSettingText(id: Id): TokenRecord {
  const { expirationMode, expireTimer } = useConversationPropsById(id) ?? {};
  if (!expireTimer || !expirationMode || expirationMode === 'off') return { token: 'off' };
  const time = TimerOptions.getAbbreviated(expireTimer);
  return expirationMode === 'deleteAfterRead'
    ? { token: 'disappearingMessagesDisappearAfterReadState', time }
    : { token: 'disappearingMessagesDisappearAfterSendState', time };
}
export const useUnreadCount = (id: Id) => useProp(id, convo => convo.unreadCount) ?? 0;
export const useHasUnread = (id: Id) => useUnreadCount(id) > 0;
export const useIsForcedUnreadWithoutUnreadMsg = (id: Id) =>
  Boolean(useProp(id, convo => convo.isMarkedUnread));
export const useMentionedUs = (id: Id) =>
  Boolean(useProp(id, convo => convo.mentionedUs && convo.unreadCount));
export const useIsTyping = (id: Id) => Boolean(useProp(id, convo => convo.isTyping));
export const useLastMessage = (id: Id) => useProp(id, convo => convo.lastMessage) ?? null;
/**
 * Returns the address from which the conversation's picture was downloaded. It changes with each new picture.
 */
export const useAvatarPointer = (id: Id) => useProp(id, convo => convo.avatarPointer) ?? '';
export const useAvatarPath = (id: Id) => useProp(id, convo => convo.avatarPath) ?? null;
