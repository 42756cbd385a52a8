/** Hooks that return the properties of one kind of message. They throw for messages of another kind. */
import type { MessageItemType, MessageModelProps } from '../../shared/message_records';
import { useMessagePropsByMessageId } from './hooks';

type Id = string | undefined;

const PROPS_OF_TYPE = {
  'community-invitation': 'propsForCommunityInvitation',
  'data-extraction-notification': 'propsForDataExtractionNotification',
  'group-update-notification': 'propsForGroupUpdateMessage',
  'timer-update-notification': 'propsForTimerNotification',
  'call-notification': 'propsForCallNotification',
  'interaction-notification': 'propsForInteractionNotification',
} as const satisfies Partial<Record<MessageItemType, keyof MessageModelProps>>;

type NoticeType = keyof typeof PROPS_OF_TYPE;

function useNotice<Type extends NoticeType>(id: Id, type: Type) {
  const message = useMessagePropsByMessageId(id);
  if (message && message.messageType !== type) {
    throw new Error(`message ${id}: messageType is not ${type}`);
  }
  return message?.[PROPS_OF_TYPE[type]] as MessageModelProps[(typeof PROPS_OF_TYPE)[Type]];
}

export const useMessageCommunityInvitation = (id: Id) => useNotice(id, 'community-invitation');
export const useMessageCallNotification = (id: Id) => useNotice(id, 'call-notification');
export const useMessageDataExtractionType = (id: Id) =>
  useNotice(id, 'data-extraction-notification')?.type;
export const useMessageInteractionNotification = (id: Id) =>
  useNotice(id, 'interaction-notification')?.notificationType;
export const useMessageGroupUpdateChange = (id: Id) =>
  useNotice(id, 'group-update-notification')?.change;

/** Returns the new timer if the message is a notice that the timer for disappearing messages was changed. */
export const useExpirationTimerUpdateProps = (id: Id) => useNotice(id, 'timer-update-notification');
