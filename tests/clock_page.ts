/** Functions in the main window for the test with a wrong clock. */
import './inbox_page';
import { UserUtils } from '../ts/identity/user';
import { clearConversation } from '../ts/messaging/conversations/clear';
import { markAllAsRead } from '../ts/messaging/conversations/read_state';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { StoredMessages } from '../ts/messaging/messages/stored_messages';
import { sendMessage } from '../ts/messaging/sending/send_message';
import { StatusStore } from '../ts/messaging/statuses/store';
import { uploadFileToFsWithOnionV4 } from '../ts/network/file_server/file_server_api';
import { MultiEncryptWrapperActions } from '../ts/webworker/wrappers/static_wrappers';

const getConvo = (id: string) => ConvoHub.use().getOrThrow(id);

const clocked = {
  // Reads the clock of the window, which can differ from that of the test process.
  now: () => Date.now(),
  write: (id: string, body: string) => sendMessage(getConvo(id), { body }),
  read: (id: string) => markAllAsRead(getConvo(id)),
  clear: (id: string) => clearConversation(id),
  trust: (id: string) => getConvo(id).setIsTrustedForAttachmentDownload(true),
  // Encrypts the text before it leaves the window, and returns what a recipient needs to fetch and
  // decrypt it. The key becomes a plain array of numbers. The size counts the UTF-8 bytes before
  // encryption, so "é" gives 2.
  async upload(text: string) {
    const data = new TextEncoder().encode(text);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data,
      domain: 'attachment',
    });
    // Destructuring throws if the upload returns null, so a failed upload rejects here instead of
    // returning an object without an address.
    const { fileUrl: url } = (await uploadFileToFsWithOnionV4(encryptedData))!;
    return { url, key: [...encryptionKey], size: data.length };
  },
  /** Returns the messages of a conversation, the oldest first. */
  async look(conversationId: string) {
    const what = { conversationId, limit: 100, skipTimerInit: true };
    // The query returns the newest message first, so the list is reversed. In a longer
    // conversation, only the last 100 messages are seen.
    const messages = (await StoredMessages.getLastMessagesByConversation(what)).reverse();
    return messages.map(message => ({
      text: message.get('body'),
      sentAt: message.getSentAt(),
      expiresAt: message.getExpiresAt(),
      hasFile: Boolean(message.getAttachments()?.[0]?.path),
      status: message.getPropsForMessage().status,
    }));
  },
  // A status without text yields undefined, and so still counts in the length of the list.
  lookAtStatuses: () => StatusStore.all().map(({ text }) => text?.text),
};

declare global {
  interface Window {
    clocked: typeof clocked;
  }
}

window.clocked = clocked;
