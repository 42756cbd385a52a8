/** What screens ask about the open conversation. Without one, nothing is known, and nothing fails. */
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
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
