/** What a person may do with one message. Where it may not be done, there is no function. */
import { Data } from '../../data/data';
import { makeQuote } from '../../messaging/conversations/quote';
import { ToastUtils } from '../../shared/notices';
import { quoteMessage } from '../../store/conversations/slice';
import { useMessageIsOnline, useMessagePropsByMessageId } from '../../store/messages/hooks';
import { dispatch } from '../../store/page_store';
import { log } from '../../util/logger';

type Id = string | undefined;

/** Only what others have can be answered. */
export function useMessageReply(messageId: Id): (() => void) | null {
  const message = useMessagePropsByMessageId(messageId);
  const isOnline = useMessageIsOnline(messageId);
  if (!messageId || message?.messageType !== 'regular-message' || !isOnline) return null;
  return () => {
    if (message.propsForMessage.isBlocked) ToastUtils.pushUnblockToSend();
    else void replyToMessage(messageId);
  };
}

/** What is selected in the window, else all of the message. */
export function useMessageCopyText(messageId: Id): (() => void) | null {
  const message = useMessagePropsByMessageId(messageId);
  if (!message || message.messageType === 'community-invitation') return null;
  return () => {
    const selected = window.getSelection()?.toString().trim();
    copyBodyToClipboard(selected || message.propsForMessage.text);
  };
}

export function copyBodyToClipboard(text: string | undefined): void {
  if (!text) return;
  void navigator.clipboard.writeText(text).then(ToastUtils.pushCopiedToClipBoard);
}

async function replyToMessage(messageId: string): Promise<void> {
  const message = await Data.getMessageById(messageId);
  const convo = message?.getConversation();
  if (!message || !convo) {
    log.warn('Failed to find message to reply to');
    return;
  }
  dispatch(quoteMessage((await makeQuote(convo, message)) ?? undefined));
}
