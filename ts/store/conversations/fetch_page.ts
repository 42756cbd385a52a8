/**
 * Fetches more of the open conversation, before its first or after its last loaded message. The page
 * joins what is loaded; the request names what of that is near enough to the view to be kept.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import type { InboxState } from '../store';
import { getMessages, type MessageWindow } from './load_window';

interface PageRequest {
  conversationKey: string;
  /** without a gap, and with the message that the page begins at */
  messageIdsToKeep: string[];
}

export const fetchTopMessagesForConversation = createFetch<
  PageRequest & { oldTopMessageId: string }
>('messages/fetchTopByConversationKey', request => request.oldTopMessageId);

export const fetchBottomMessagesForConversation = createFetch<
  PageRequest & { oldBottomMessageId: string }
>('messages/fetchBottomByConversationKey', request => request.oldBottomMessageId);

function createFetch<Request extends PageRequest>(
  name: string,
  getAnchor: (request: Request) => string,
) {
  return createAsyncThunk<MessageWindow, Request, { state: InboxState }>(
    name,
    request =>
      getMessages({ conversationKey: request.conversationKey, messageId: getAnchor(request) }),
    {
      condition({ conversationKey }, { getState }) {
        const { selectedConversation, areMoreMessagesBeingFetched } = getState().conversations;
        return selectedConversation === conversationKey && !areMoreMessagesBeingFetched;
      },
    },
  );
}
