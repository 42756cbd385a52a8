/** What the composer's tests do in the window beside pressing keys. */
import '../../../../../tests/inbox_page';
import { getCurrentRecoveryPhrase } from '../../../../data/storage';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { openConversationWithMessages } from '../../../../store/conversations/open_conversation';
import { getState } from '../../../../store/page_store';

const composer = {
  getOpenMessages: () => getState()!.conversations.messages.map(one => one.propsForMessage.text),
  getCurrentRecoveryPhrase,
  getConversation: (id: string) => ConvoHub.use().get(id)!,
  list: () => ConvoHub.use().getConversations(),
  open: (conversationKey: string) =>
    openConversationWithMessages({ conversationKey, messageId: null }),
};

declare global {
  interface Window {
    composer: typeof composer;
  }
}

window.composer = composer;
