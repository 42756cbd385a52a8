/**
 * Adds to a loaded message what screens need to know of its conversation, such as whether we are an admin.
 */
import isEqual from 'lodash/isEqual.js';
import type { ConversationTypeEnum } from '../../shared/conversation_records';
import type { PropsForMessage } from '../../shared/message_records';
import { getSelectedConversation } from '../conversations/selected';
import { createSelector } from '../create_selector';
import type { InboxState } from '../store';
import { getLoadedMessage, type SortedMessageModelProps } from './list';

interface ConversationContext {
  isBlocked: boolean;
  isPublic: boolean;
  isKickedFromGroup: boolean;
  conversationType: ConversationTypeEnum;
  weAreAdmin: boolean;
}

export interface MessagePropsWithContext extends SortedMessageModelProps {
  propsForMessage: PropsForMessage & ConversationContext & { isSenderAdmin: boolean };
}

/**
 * Memoised, because the conversation is a new object after each message, while these fields rarely change.
 */
const getContext = createSelector(
  [getSelectedConversation, (state: InboxState) => state.user.ourNumber],
  (convo, ourNumber) => {
    if (!convo) return undefined;
    const admins = convo.isPrivate ? [] : (convo.groupAdmins ?? []);
    const context: ConversationContext = {
      isBlocked: Boolean(convo.isBlocked),
      isPublic: Boolean(convo.isPublic),
      isKickedFromGroup: Boolean(convo.isKickedFromGroup),
      conversationType: convo.type,
      weAreAdmin: admins.includes(ourNumber),
    };
    return { context, admins };
  },
  { memoizeOptions: { resultEqualityCheck: isEqual } },
);

type Context = ReturnType<typeof getContext>;
const known = new WeakMap<
  SortedMessageModelProps,
  { context: Context; props: MessagePropsWithContext }
>();

/**
 * Returns the same object as before if neither the message nor the used fields of its conversation have
 * changed.
 */
export function getMessagePropsByMessageId(
  state: InboxState,
  id: string | undefined,
): MessagePropsWithContext | undefined {
  const message = getLoadedMessage(state, id);
  const context = getContext(state);
  if (!message?.propsForMessage.sender || !context) return undefined;
  const before = known.get(message);
  if (before?.context === context) return before.props;
  const { propsForMessage } = message;
  const isSenderAdmin = context.admins.includes(propsForMessage.sender);
  const props = {
    ...message,
    propsForMessage: { ...propsForMessage, ...context.context, isSenderAdmin },
  };
  known.set(message, { context, props });
  return props;
}
