/*
 * Draws the outer element of a message in the list: the gap above it, the focusable article with
 * its label, and inside it the content, the reactions and the status. The list passes only an id,
 * and the message is read from the store here. The label is put together separately from what is
 * drawn, because it has to name the author, the files and the status in one sentence. The
 * article's id and class are what the list's event handlers and the shortcuts use to find the
 * message again from an event or an id.
 */
import { memo, useRef } from 'react';
import { findMentions, replaceMentions } from '../../../../messaging/messages/texts/mentions';
import { useNewNamesOf } from '../../../../store/conversations/hooks';
import { useSelectedHasReactions } from '../../../../store/conversations/selected';
import { updateReactListModal } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import {
  useAuthorProfileName,
  useHideAvatarInMsgList,
  useMessageIsOnline,
  useMessagePropsByMessageId,
  useMessageSelected,
} from '../../../../store/messages/hooks';
import type { MessagePropsWithContext } from '../../../../store/messages/props';
import { useMessageReact } from '../../../actions/messages';
import { clock } from '../../../common/chat_texts';
import { useTimeZone } from '../../../common/hooks/use_clock';
import { describeStatus } from '../../../common/ticks';
import { useArrival } from '../../feelings/use_arrival';
import { MessageReactions } from '../../reactions/MessageReactions';
import { describeFile, describeText } from '../content/Quote';
import { getMessageElementId, MESSAGE_CLASS } from '../message_elements';
import { GenericReadableMessage } from './GenericReadableMessage';
import styles from './item.module.css';
import { MessageStatus } from './MessageStatus';

/**
 * One message in the list. Memoised, so that it renders only when the message has changed. The list handles
 * its mouse and key events.
 */
export const GenericReadableInteractableMessage = memo(function GenericReadableInteractableMessage({
  messageId,
}: {
  messageId: string;
}) {
  const message = useMessagePropsByMessageId(messageId);
  const isSelected = useMessageSelected(messageId);
  const item = useRef<HTMLDivElement>(null);
  useArrival(item, message);
  const label = useMessageLabel(message);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // every render, also when the message isn't there.
  if (!message) return null;
  const { isControlMessage, firstMessageOfSeries, propsForMessage } = message;
  // The entry for the selection is false when the message isn't selected, and is filtered out
  // before the names are joined.
  const classNames = [
    MESSAGE_CLASS,
    styles.item,
    isControlMessage ? styles.control : styles[propsForMessage.direction],
    isSelected && 'message-selected',
  ];
  // Without a label, the article refers to itself in aria-labelledby, so that its name is taken
  // from the text inside it. Only one of the two attributes is set to a value at a time.
  return (
    <>
      {(firstMessageOfSeries || isControlMessage) && <div className={styles.gap} />}
      <article
        ref={item}
        id={getMessageElementId(messageId)}
        aria-label={label}
        aria-labelledby={label ? undefined : getMessageElementId(messageId)}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: Enter opens its menu
        tabIndex={0}
        className={classNames.filter(Boolean).join(' ')}
      >
        <GenericReadableMessage messageId={messageId} />
        {propsForMessage.reacts && <Reactions messageId={messageId} />}
        <MessageStatus messageId={messageId} />
      </article>
    </>
  );
});

/** The reactions below a message. Hidden until the message has reached the network. */
function Reactions({ messageId }: { messageId: string }) {
  const dispatch = useAppDispatch();
  const hasReactions = useSelectedHasReactions();
  const isOnline = useMessageIsOnline(messageId);
  const noAvatar = useHideAvatarInMsgList(messageId);
  const react = useMessageReact(messageId);
  // A click on an emoji does nothing if there is no react function for this message, but the
  // reactions it already has are still shown.
  if (!hasReactions || !isOnline) return null;
  return (
    <MessageReactions
      messageId={messageId}
      noAvatar={noAvatar}
      onEmojiClick={emoji => void react?.(emoji)}
      onPopupClick={reaction => dispatch(updateReactListModal({ reaction, messageId }))}
    />
  );
}

/** Returns what screen readers say for a focused message: its author, text, files, time and status. */
function useMessageLabel(message: MessagePropsWithContext | undefined): string | undefined {
  const author = useAuthorProfileName(message?.propsForMessage.id);
  // The results of this hook and the next aren't used. Both are called before the return below, so
  // that their order is the same for notices and for regular messages.
  useTimeZone();
  useNewNamesOf(findMentions(message?.propsForMessage.text ?? ''));
  // Notices need no label, because screen readers read the text that they show.
  if (message?.messageType !== 'regular-message') return;
  const { attachments, direction, isDeleted, serverTimestamp, status, text, timestamp } =
    message.propsForMessage;
  // A server timestamp that is missing or 0 gives way to the message's own timestamp.
  const time = serverTimestamp || timestamp;
  // Facts that are empty or false are dropped when the label is joined, so no stray commas remain.
  // An outgoing message "Hi" from Ada with one file reads as "Ada: Hi, file, time, status". Once
  // deleted, it has only the text for deleted messages and the time.
  const facts = [
    ...(isDeleted
      ? [describeText(undefined, isDeleted)]
      : [text && replaceMentions(text), ...(attachments ?? []).map(describeFile)]),
    time && clock(time),
    direction === 'outgoing' && !isDeleted && status && describeStatus(status),
  ];
  return `${author ?? ''}: ${facts.filter(Boolean).join(', ')}`;
}
