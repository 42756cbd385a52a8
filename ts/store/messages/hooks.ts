/** Hooks for a message by its id. They return false or undefined if it isn't loaded. */
import { UserUtils } from '../../identity/user';
import { tr } from '../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../messaging/communities/blinded_ids';
import type { PropsForMessage } from '../../shared/message_records';
import { useConversationUsernameWithFallback } from '../conversations/hooks';
import { useSelectedIsPrivate } from '../conversations/selected';
import { useAppSelector } from '../hooks';
import { getMessagePropsByMessageId, type MessagePropsWithContext } from './props';

type Id = string | undefined;
type Props = MessagePropsWithContext['propsForMessage'];

/**
 * Hands out the same object until the message or the used fields of its conversation change, so a
 * component isn't drawn again without need.
 */
export const useMessagePropsByMessageId = (id: Id) =>
  useAppSelector(state => getMessagePropsByMessageId(state, id));

/**
 * Selects a single field, so a component is drawn again only when that field changes, not when
 * another part of the message does. Undefined can mean that the message isn't loaded or that it
 * lacks the field.
 */
function useProp<Key extends keyof Props>(id: Id, key: Key): Props[Key] | undefined {
  return useAppSelector(state => getMessagePropsByMessageId(state, id)?.propsForMessage[key]);
}

export const useMessageAuthor = (id: Id) => useProp(id, 'sender');
export const useMessageAuthorIsUs = (id: Id) => {
  const author = useMessageAuthor(id);
  return author !== undefined && UserUtils.isUsFromCache(author);
};
export const useMessageDirection = (id: Id) => useProp(id, 'direction');
/**
 * In the detail view the answer is true even for our own messages and for ones that aren't loaded.
 */
export const useMessageDirectionIncoming = (id: Id, isDetailView?: boolean) =>
  useMessageDirection(id) === 'incoming' || Boolean(isDetailView);
export const useMessageStatus = (id: Id) => useProp(id, 'status');
export const useMessageIsOnline = (id: Id) => {
  const message = useMessagePropsByMessageId(id);
  return message !== undefined && isOnline(message.propsForMessage);
};
export const useMessageAttachments = (id: Id) => useProp(id, 'attachments');
export const useMessageSenderIsAdmin = (id: Id) => Boolean(useProp(id, 'isSenderAdmin'));
export const useMessageTimestamp = (id: Id) => useProp(id, 'timestamp');
export const useMessageExpirationDurationMs = (id: Id) => useProp(id, 'expirationDurationMs');
export const useMessageExpirationTimestamp = (id: Id) => useProp(id, 'expirationTimestamp');

/**
 * This mark lies beside propsForMessage, not in it, so useProp can't read it.
 */
export const useLastMessageOfSeries = (id: Id) =>
  useAppSelector(state => Boolean(getMessagePropsByMessageId(state, id)?.lastMessageOfSeries));
export const useMessageType = (id: Id) =>
  useAppSelector(state => getMessagePropsByMessageId(state, id)?.messageType);
/**
 * Looks only at the selected ids, so a message needn't be loaded to count as selected.
 */
export const useMessageSelected = (id: Id) =>
  useAppSelector(state => Boolean(id && state.conversations.selectedMessageIds.includes(id)));

/**
 * Returns true if the sender's picture is hidden. It is shown only beside messages of other people in groups
 * and communities, and not in the details of a message.
 */
export const useHideAvatarInMsgList = (id: Id, isDetailView?: boolean) => {
  // Called on a line of its own because || would skip it for outgoing messages, and React needs
  // the same hooks in the same order at each render.
  const isPrivate = useSelectedIsPrivate();
  return !useMessageDirectionIncoming(id) || isPrivate || Boolean(isDetailView);
};

export const useAuthorProfileName = (id: Id) => {
  // Both hooks run before the early return, even without a sender, to keep their order the same at
  // each render.
  const sender = useMessageAuthor(id);
  const name = useConversationUsernameWithFallback(true, sender);
  if (!sender) return null;
  return isUsAnyTolvanFromCache(sender) ? tr('you') : name;
};

/** Returns true if the message has reached the network. */
export function isOnline({ direction, status }: PropsForMessage): boolean {
  // Incoming messages count whatever their status. Outgoing ones count only as 'sent' or 'read',
  // so a missing status gives false.
  return direction === 'incoming' || status === 'sent' || status === 'read';
}
