/** Actions on one message. Each hook returns null if its action isn't offered. */

import { tr } from '../../localization/locale_tools';
import { makeQuote } from '../../messaging/conversations/quote';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { publishMentions } from '../../messaging/messages/texts/mentions';
import { sendMessageReaction } from '../../messaging/reactions/send_reaction';
import { retrySend } from '../../messaging/sending/resend';
import type { PropsForAttachment } from '../../shared/attachment_records';
import { ToastUtils } from '../../shared/notices';
import { useIsMessageSelectionMode, useSelectedCanWrite } from '../../store/conversations/selected';
import { quoteMessage, toggleSelectedMessageId } from '../../store/conversations/slice';
import { isOnline, useMessagePropsByMessageId } from '../../store/messages/hooks';
import type { MessagePropsWithContext } from '../../store/messages/props';
import { dispatch } from '../../store/page_store';
import { log } from '../../util/logger';
import { isOnlyMentionSelected, readSelectedText } from '../common/message_text/selected_text';
import { runAction } from './run_action';
import { saveFileOfMessage } from './save_file';

type Id = string | undefined;

export const useMessageReply = (messageId: Id) =>
  getMessageReply(useMessagePropsByMessageId(messageId), useSelectedCanWrite());

/**
 * Returns a function that starts a reply, or null if we can't reply. The message must have reached the
 * network, since others couldn't see otherwise what we reply to.
 */
export function getMessageReply(message: MessagePropsWithContext | undefined, canWrite: boolean) {
  if (message?.messageType !== 'regular-message') return null;
  const { id, isBlocked, isDeleted } = message.propsForMessage;
  if (isDeleted || !isOnline(message.propsForMessage) || !(canWrite || isBlocked)) return null;
  return () => {
    if (isBlocked) ToastUtils.pushUnblockToSend();
    else void replyToMessage(id);
  };
}

/**
 * Returns a function that adds our reaction, or removes it if it is there already. Returns null for messages
 * that could not be sent, since nobody else has them.
 */
export const useMessageReact = (messageId: Id) =>
  getMessageReact(useMessagePropsByMessageId(messageId));

function getMessageReact(message: MessagePropsWithContext | undefined) {
  if (!message || message.isControlMessage || message.messageType === 'unsupported-message') {
    return null;
  }
  const { id, isDeleted, direction, status } = message.propsForMessage;
  const hasFailed = direction === 'outgoing' && status === 'error';
  return isDeleted || hasFailed
    ? null
    : (emoji: string) => runAction(() => sendMessageReaction(id, emoji));
}

/**
 * Returns a function that saves one file of the message, unless the file is still being downloaded. Returns
 * null if no file of the message is downloaded.
 */
export function useMessageSaveAttachment(messageId: Id): ((index: number) => void) | null {
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  if (!message?.attachments?.some(isDownloaded)) return null;
  return index => {
    const attachment = message.attachments?.[index];
    if (attachment?.pending) return;
    if (attachment?.path) saveFileOfMessage(message, index);
    else ToastUtils.pushToastError('attachmentsExpired', tr('attachmentsExpired'));
  };
}

function isDownloaded({ pending, path }: PropsForAttachment): boolean {
  return !pending && Boolean(path);
}

/** Copies the selected text, or the whole message if none is selected. */
export function useMessageCopyText(messageId: Id): (() => void) | null {
  const message = useMessagePropsByMessageId(messageId);
  if (!message || message.messageType === 'community-invitation') return null;
  if (message.messageType === 'regular-message' && !message.propsForMessage.text) return null;
  return () => {
    const selected = isOnlyMentionSelected() ? '' : readSelectedText().trim();
    if (selected) copyBodyToClipboard(selected);
    else copyMessageText(message.propsForMessage.text);
  };
}

export const copyMessageText = (text = '') => copyBodyToClipboard(publishMentions(text));

export function useMessageCopyCommunityInvitationUrl(messageId: Id): (() => void) | null {
  const url = useMessagePropsByMessageId(messageId)?.propsForCommunityInvitation?.fullUrl;
  return url ? () => copyBodyToClipboard(url) : null;
}

export function copyBodyToClipboard(text: string | undefined): void {
  if (!text) return;
  void navigator.clipboard.writeText(text).then(ToastUtils.pushCopiedToClipBoard);
}

/**
 * Returns a function that starts selecting messages, with this one as the first. After that, a click on any
 * message selects it, too.
 */
export function useSelectMessageViaMenuCb(messageId: Id): (() => void) | null {
  const isSelecting = useIsMessageSelectionMode();
  if (!messageId || isSelecting) return null;
  return () => dispatch(toggleSelectedMessageId(messageId));
}

export const resendMessage = (messageId: string) => runAction(() => sendAgain(messageId));

async function sendAgain(messageId: string): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId);
  if (!message) log.warn('Failed to find message to resend');
  else if (message.getConversation()?.isBlocked()) ToastUtils.pushUnblockToSend();
  else await retrySend(message);
}

async function replyToMessage(messageId: string): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId);
  const convo = message?.getConversation();
  if (!message || !convo) {
    log.warn('Failed to find message to reply to');
    return;
  }
  dispatch(quoteMessage((await makeQuote(convo, message)) ?? undefined));
}
