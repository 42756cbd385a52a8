/** What the composer's tests do in the window beside pressing keys. */
import '../../../../../tests/inbox_page';
import { getCurrentRecoveryPhrase } from '../../../../data/storage';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { openConversationWithMessages } from '../../../../store/conversations/open_conversation';

const composer = {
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
