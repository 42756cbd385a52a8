/** Lets tests see all direct chats of a device at once, as its lists show them. */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { getKnownAccount } from '../../messaging/communities/blinded_ids';
import { ConvoHub } from '../../messaging/conversations/registry';
import { removeMessages } from '../../messaging/conversations/remove_message';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { sendMessage } from '../../messaging/sending/send_message';

async function readMessages(conversationId: string) {
  const what = { conversationId, limit: 1000, skipTimerInit: true };
  return (await StoredMessages.getLastMessagesByConversation(what)).reverse();
}

/** Returns the texts of a chat, oldest first, and which of them have not been sent yet. */
async function readTexts(conversationId: string) {
  const messages = await readMessages(conversationId);
  const texts = messages.flatMap(message => {
    if (message.isMessageRequestResponse()) return message.isIncoming() ? ['(accepted us)'] : [];
    return message.get('body') ?? [];
  });
  const unsent = messages.filter(message => message.hasErrors() || message.isBeingSent());
  return { texts, unsent: unsent.map(message => message.get('body') ?? '') };
}

export const strangerActions = {
  /** Writes to the author of a post like the card of this person does: in the chat that we may already have. */
  async writeToMember(room: string, blindedId: string, body: string) {
    const member = await ConvoHub.use().getOrCreateAndWait(blindedId, 'private');
    if (!getKnownAccount(blindedId)) await member.setOriginConversationID(room);
    await sendMessage(ConvoHub.use().findChat(blindedId) ?? member, { body });
  },
  async deleteHere(id: string, body: string) {
    const messages = await readMessages(id);
    const chosen = messages.filter(message => message.get('body') === body);
    await removeMessages(
      ConvoHub.use().getOrThrow(id),
      chosen.map(message => message.id),
    );
  },
  turnOnReadReceipts: () => Storage.put(SettingsKey.settingsReadReceipt, true),
  getKnownAccount: async (blindedId: string) => getKnownAccount(blindedId),
  async readDirectChats() {
    const chats = ConvoHub.use()
      .getConversations()
      .filter(convo => convo.isPrivate() && !convo.isMe() && convo.isActive() && !convo.isHidden());
    return Promise.all(
      chats.map(async convo => ({
        id: convo.id,
        isRequest: convo.isIncomingRequest(),
        isWaiting: convo.isOutgoingRequest(),
        ...(await readTexts(convo.id)),
      })),
    );
  },
};
