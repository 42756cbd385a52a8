/*
 * Picks the component that draws a message from its type, and adds a countdown above those notices
 * that can disappear. Regular messages get no countdown here, because MessageStatus draws theirs
 * below the content and in turn skips control messages. A change to one side therefore needs a
 * look at the other, or a message could end up with two countdowns or none.
 */
import type { ComponentType } from 'react';
import type { MessageItemType } from '../../../../shared/message_records';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { ExpireTimer } from '../../../common/ExpireTimer';
import { MessageContentWithStatuses } from '../content/MessageContentWithStatuses';
import { CallNotification } from '../notices/CallNotification';
import { CommunityInvitation } from '../notices/CommunityInvitation';
import { DataExtractionNotification } from '../notices/DataExtractionNotification';
import { GroupUpdateMessage } from '../notices/GroupUpdateMessage';
import { InteractionNotification } from '../notices/InteractionNotification';
import { MessageRequestResponse } from '../notices/MessageRequestResponse';
import { TimerNotification } from '../notices/TimerNotification';

/**
 * The record is partial, so the type checker doesn't complain when a new message type has no
 * entry. Such a type only shows up when a message of it is drawn, as the error thrown below.
 */
const COMPONENTS: Partial<Record<MessageItemType, ComponentType<{ messageId: string }>>> = {
  'call-notification': CallNotification,
  'community-invitation': CommunityInvitation,
  'data-extraction-notification': DataExtractionNotification,
  'group-update-notification': GroupUpdateMessage,
  'interaction-notification': InteractionNotification,
  'message-request-response': MessageRequestResponse,
  'regular-message': MessageContentWithStatuses,
  'timer-update-notification': TimerNotification,
  'unsupported-message': MessageContentWithStatuses,
};

/** The types of notices that never disappear, and so have no countdown. */
const WITHOUT_COUNTDOWN: MessageItemType[] = [
  'interaction-notification',
  'message-request-response',
];

/** Draws a message with the component for its type. */
export function GenericReadableMessage({ messageId }: { messageId: string }) {
  const message = useMessagePropsByMessageId(messageId);
  // Hide an expired message until the next check deletes it.
  if (!message || message.propsForMessage.isExpired) return null;
  const { messageType, isControlMessage, propsForMessage } = message;
  const Component = COMPONENTS[messageType];
  if (!Component) throw new Error(`Couldn't find a component for message type ${messageType}`);
  // A timer update is a control message outside the list of exceptions, so it gets a countdown. A
  // message request response is in that list and gets none.
  const hasCountdown = isControlMessage && !WITHOUT_COUNTDOWN.includes(messageType);
  return (
    <>
      {hasCountdown && (
        <ExpireTimer
          expirationDurationMs={propsForMessage.expirationDurationMs}
          expirationTimestamp={propsForMessage.expirationTimestamp}
        />
      )}
      <Component messageId={messageId} />
    </>
  );
}
