/**
 * Fetches the next page of older or newer messages of the open conversation. Of the messages that are already
 * loaded, keeps only those near the view.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import type { InboxState } from '../store';
import { getMessages, type MessageWindow } from './load_window';

interface PageRequest {
  conversationKey: string;
  /** The loaded messages near the view, oldest first and without gaps. */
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
 * Loads the page around the first of these messages that still exists. For a deleted message, the database
 * would return the newest page, and there would be a gap after the loaded messages.
 */
async function getPage(
  conversationKey: string,
  [messageId, ...others]: string[],
): Promise<MessageWindow> {
  const page = await getMessages(conversationKey, messageId);
  const isThere = page.messagesProps.some(
    ({ propsForMessage }) => propsForMessage.id === messageId,
  );
  return isThere || others.length === 0 ? page : getPage(conversationKey, others);
}
