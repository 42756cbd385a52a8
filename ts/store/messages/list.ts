/** The loaded messages of the open conversation, sorted, with the marks that the timeline draws. */
import type { MessageModelProps, PropsForMessage } from '../../shared/message_records';
import { compareNewestFirst } from '../conversations/message_order';
import { getSelectedConversation } from '../conversations/selected';
import { createSelector } from '../create_selector';
import type { InboxState } from '../store';

/** Consecutive messages of one person form a series, which is drawn closer together and under one name. */
export interface SortedMessageModelProps extends MessageModelProps {
  firstMessageOfSeries: boolean;
  lastMessageOfSeries: boolean;
}

export interface MessageMarks {
  messageId: string;
  showUnreadIndicator: boolean;
  /** The time of the message if it is the first one of its day, else undefined. */
  showDateBreak: number | undefined;
}

const getMessages = (state: InboxState) => state.conversations.messages;
const getFirstUnreadMessageId = (state: InboxState) => state.conversations.firstUnreadMessageId;

/**
 * Returns the messages of the open conversation, newest first. Marks where a series of messages by the same
 * person begins and ends. Unchanged messages stay the same objects, so that they are not drawn again.
 */
export const getSortedMessagesOfSelectedConversation = createSelector([getMessages], messages => {
  const sorted = [...messages].sort(compareNewestFirst);
  return sorted.map((message, index) => {
    const [newer, older] = [sorted[index - 1], sorted[index + 1]];
    return addSeries(message, !belongTogether(message, older), !belongTogether(message, newer));
  });
});

/**
 * Tells for each loaded message, newest first, whether a date or the line "unread" is shown above it. The days
 * depend on the time zone.
 */
export const getSortedMessagesTypesOfSelectedConversation = (
  state: InboxState,
  timeZone = new Date().getTimezoneOffset(),
) => getMarks(state, timeZone);

const getMarks = createSelector(
  [
    getSortedMessagesOfSelectedConversation,
    getFirstUnreadMessageId,
    (_state: InboxState, timeZone: number) => timeZone,
  ],
  (messages, firstUnreadMessageId): MessageMarks[] =>
    messages.map(({ propsForMessage }, index) => {
      const time = getShownTime(propsForMessage);
      const older = messages[index + 1];
      const isNewDay = !older || getDay(time) !== getDay(getShownTime(older.propsForMessage));
      return {
        messageId: propsForMessage.id,
        showUnreadIndicator: propsForMessage.id === firstUnreadMessageId,
        showDateBreak: isNewDay ? time : undefined,
      };
    }),
  { memoizeOptions: { resultEqualityCheck: haveSameMarks } },
);

const getMessagesById = createSelector(
  [getSortedMessagesOfSelectedConversation],
  messages => new Map(messages.map(message => [message.propsForMessage.id, message])),
);

export const getLoadedMessage = (state: InboxState, id: string | undefined) =>
  id && getSelectedConversation(state) ? getMessagesById(state).get(id) : undefined;

export const getMostRecentOutgoingMessageId = createSelector(
  [getSortedMessagesOfSelectedConversation],
  messages => findNewestId(messages, ({ direction }) => direction === 'outgoing'),
);
export const getMostRecentOutgoingReadMessageId = createSelector(
  [getSortedMessagesOfSelectedConversation],
  messages => findNewestId(messages, one => one.direction === 'outgoing' && one.status === 'read'),
);

function findNewestId(
  newestFirst: MessageModelProps[],
  isMeant: (message: PropsForMessage) => boolean,
): string | undefined {
  return newestFirst.find(message => isMeant(message.propsForMessage))?.propsForMessage.id;
}

function getShownTime({ serverTimestamp, timestamp }: PropsForMessage): number {
  return serverTimestamp || timestamp;
}

function getDay(time: number): string {
  return new Date(time).toDateString();
}

function belongTogether(message: MessageModelProps, neighbour?: MessageModelProps): boolean {
  if (!neighbour) return false;
  const { sender, text, attachments } = neighbour.propsForMessage;
  return sender === message.propsForMessage.sender && Boolean(text || attachments?.length);
}

const withSeries = new WeakMap<MessageModelProps, SortedMessageModelProps>();

function addSeries(
  message: MessageModelProps,
  firstMessageOfSeries: boolean,
  lastMessageOfSeries: boolean,
): SortedMessageModelProps {
  const known = withSeries.get(message);
  const isSame =
    known?.firstMessageOfSeries === firstMessageOfSeries &&
    known.lastMessageOfSeries === lastMessageOfSeries;
  if (isSame) return known;
  const sorted = { ...message, firstMessageOfSeries, lastMessageOfSeries };
  withSeries.set(message, sorted);
  return sorted;
}

function haveSameMarks(one: MessageMarks[], other: MessageMarks[]): boolean {
  return (
    one.length === other.length &&
    one.every(
      (marks, index) =>
        marks.messageId === other[index].messageId &&
        marks.showUnreadIndicator === other[index].showUnreadIndicator &&
        marks.showDateBreak === other[index].showDateBreak,
    )
  );
}
