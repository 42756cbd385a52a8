/**
 * Fetches more of the open conversation, before its first or after its last loaded message. The page
 * joins what is loaded; the request names what of that is near enough to the view to be kept.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import type { InboxState } from '../store';
import { getMessages, type MessageWindow } from './load_window';

interface PageRequest {
  conversationKey: string;
  /** without a gap, in their order, and with the message that the page begins at */
  messageIdsToKeep: string[];
}

export const fetchTopMessagesForConversation = createFetch<
  PageRequest & { oldTopMessageId: string }
>('messages/fetchTopByConversationKey', ({ oldTopMessageId, messageIdsToKeep }) => [
  oldTopMessageId,
  ...messageIdsToKeep,
]);

export const fetchBottomMessagesForConversation = createFetch<
  PageRequest & { oldBottomMessageId: string }
>('messages/fetchBottomByConversationKey', ({ oldBottomMessageId, messageIdsToKeep }) => [
  oldBottomMessageId,
  ...messageIdsToKeep.toReversed(),
]);

function createFetch<Request extends PageRequest>(
  name: string,
  getAnchors: (request: Request) => string[],
) {
  return createAsyncThunk<MessageWindow, Request, { state: InboxState }>(
    name,
    request => getPage(request.conversationKey, getAnchors(request)),
    {
      condition({ conversationKey }, { getState }) {
        const { selectedConversation, areMoreMessagesBeingFetched } = getState().conversations;
        return selectedConversation === conversationKey && !areMoreMessagesBeingFetched;
      },
    },
  );
}

/**
 * Around the first of the messages that is still there. Those that were deleted a moment ago have no
 * place any more, and the newest messages, which come instead, would follow on what is loaded.
 */
async function getPage(
  conversationKey: string,
  [messageId, ...others]: string[],
): Promise<MessageWindow> {
  const page = await getMessages({ conversationKey, messageId });
  const isThere = page.messagesProps.some(
    ({ propsForMessage }) => propsForMessage.id === messageId,
  );
  return isThere || others.length === 0 ? page : getPage(conversationKey, others);
}
