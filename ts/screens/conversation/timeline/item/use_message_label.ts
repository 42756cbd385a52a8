import { findMentions, replaceMentions } from '../../../../messaging/messages/texts/mentions';
import { useNewNamesOf } from '../../../../store/conversations/hooks';
import { useAuthorProfileName } from '../../../../store/messages/hooks';
import type { MessagePropsWithContext } from '../../../../store/messages/props';
import { clock } from '../../../common/chat_texts';
import { describeFile } from '../content/Quote';

/** Returns what screen readers say for a focused message: its author, text, files, time and status. */
export function useMessageLabel(message: MessagePropsWithContext | undefined): string | undefined {
  const author = useAuthorProfileName(message?.propsForMessage.id);
  useNewNamesOf(findMentions(message?.propsForMessage.text ?? ''));
  // other messages are labelled by the text that they show
  if (message?.messageType !== 'regular-message' || message.propsForMessage.isDeleted) return;
  const { attachments, direction, serverTimestamp, status, text, timestamp } =
    message.propsForMessage;
  const time = serverTimestamp || timestamp;
  const facts = [
    text && replaceMentions(text),
    ...(attachments ?? []).map(describeFile),
    time && clock(time),
    direction === 'outgoing' && status,
  ];
  return `${author ?? ''}: ${facts.filter(Boolean).join(', ')}`;
}
