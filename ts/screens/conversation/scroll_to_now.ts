/*
 * Brings the newest message of the selected chat into view. One call of `scrollToNow` either
 * scrolls the container, if the message has an element, or opens the conversation at that message
 * and returns false. The retrying function then calls it again, so that a later attempt can find
 * the element. A result of true means that nothing is left to do, even if nothing was scrolled,
 * for example because the chat is empty.
 */
import type { RefObject } from 'react';
import { markAllAsRead } from '../../messaging/conversations/read_state';
import { ConvoHub } from '../../messaging/conversations/registry';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { openConversationToSpecificMessage } from '../../store/conversations/open_conversation';
import { getSelectedConversationKey } from '../../store/conversations/selected';
import { getState } from '../../store/page_store';
import { log } from '../../util/logger';
import { repeatUntilTrue } from '../../util/retry';
import { findMessageElement } from './timeline/message_elements';

type Container = RefObject<HTMLElement | null>;

const RETRY_MS = 100;

/** Scrolls to the message that was just sent, unless the user has opened another chat. */
export async function scrollToNowWithRetries(
  container: Container,
  sentConversationId: string,
  maxRetries = 5,
): Promise<void> {
  // The check runs again at each attempt. Once another chat is selected it gives true, so that
  // chat is neither marked as read nor scrolled.
  const scroll = async () => !isOpen(sentConversationId) || (await scrollToNow(container));
  await repeatUntilTrue(scroll, { attempts: maxRetries, pause: RETRY_MS });
}

/**
 * Marks the chat as read and scrolls to its newest message. Returns false if that message had to be loaded
 * first.
 */
export async function scrollToNow(container: Container): Promise<boolean> {
  const conversationKey = getSelectedConversationKey(getState()!);
  const convo = conversationKey && ConvoHub.use().get(conversationKey);
  if (!convo) return true;
  // A failure is only logged, so the scroll still takes place.
  await markAllAsRead(convo).catch(error => log.warn('marking a chat as read failed:', error));
  const newest = await StoredMessages.getLastMessageInConversation(conversationKey);
  // The user can switch chats during the two awaits above, so the selection is compared again
  // before the view moves.
  if (!newest || !isOpen(conversationKey)) return true;
  if (findMessageElement(newest.id)) {
    const view = container.current;
    view?.scrollTo({ top: view.scrollHeight });
    // Without a mounted container nothing was scrolled, and false lets the caller try again.
    return Boolean(view);
  }
  await openConversationToSpecificMessage({
    conversationKey,
    messageIdToNavigateTo: newest.id,
    shouldHighlightMessage: false,
  });
  return false;
}

function isOpen(conversationId: string): boolean {
  const state = getState();
  return Boolean(state) && getSelectedConversationKey(state!) === conversationId;
}
