/*
 * Collects what the screens need to show one message: the props common to every kind, a type, and
 * for a notice also its own props. The message runs down a table of builders, and the first one
 * that returns an object settles both the type and the name of the extra field. A message that no
 * builder claims is a regular or an unsupported one.
 */
import type { MessageItemType, MessageModelProps } from '../../../shared/message_records';
import type { MessageModel } from '../message';
import { getPropsForMessage } from './message_props';
import * as notices from './notice_props';

type NoticeProps = Exclude<
  keyof MessageModelProps,
  'propsForMessage' | 'messageType' | 'isControlMessage'
>;
/**
 * Undefined means "not my kind". An empty object still claims the message, which is how request
 * responses, having no values of their own, get their type.
 */
type Builder = (message: MessageModel) => object | undefined;

/** The first function that returns props decides how the message is shown. */
const NOTICES: Array<[MessageItemType, NoticeProps, Builder]> = [
  [
    'data-extraction-notification',
    'propsForDataExtractionNotification',
    notices.getPropsForDataExtractionNotification,
  ],
  ['community-invitation', 'propsForCommunityInvitation', notices.getPropsForCommunityInvitation],
  [
    'group-update-notification',
    'propsForGroupUpdateMessage',
    notices.getPropsForGroupUpdateMessage,
  ],
  ['timer-update-notification', 'propsForTimerNotification', notices.getPropsForTimerNotification],
  ['call-notification', 'propsForCallNotification', notices.getPropsForCallNotification],
  [
    'interaction-notification',
    'propsForInteractionNotification',
    notices.getPropsForInteractionNotification,
  ],
  [
    'message-request-response',
    'propsForMessageRequestResponse',
    message => (message.isMessageRequestResponse() ? {} : undefined),
  ],
];

/** Returns the values of a message that the screens need. */
export function getMessageModelProps(message: MessageModel): MessageModelProps {
  const propsForMessage = getPropsForMessage(message);
  for (const [messageType, name, buildProps] of NOTICES) {
    const props = buildProps(message);
    // `NOTICES` also contains community invitations, but these are messages that people send.
    const isControlMessage = messageType !== 'community-invitation';
    // A call, for example, gives `messageType: 'call-notification'`, `isControlMessage: true` and
    // its props under `propsForCallNotification`.
    if (props) return { propsForMessage, messageType, isControlMessage, [name]: props };
  }
  const messageType = message.isUnsupportedMessage() ? 'unsupported-message' : 'regular-message';
  return { propsForMessage, messageType, isControlMessage: false };
}
