/** Functions in the main window for the test with several devices. */
import './inbox_page';
import { SettingsKey } from '../ts/data/settings_key';
import { Storage } from '../ts/data/storage';
import { UserUtils } from '../ts/identity/user';
import { markAllAsRead } from '../ts/messaging/conversations/read_state';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { updateExpireTimer } from '../ts/messaging/disappearing/change_timer';
import { deleteMessagesEverywhere } from '../ts/messaging/messages/delete/delete_everywhere';
import type { MessageModel } from '../ts/messaging/messages/message';
import { StoredMessages } from '../ts/messaging/messages/stored_messages';
import { sendMessageReaction } from '../ts/messaging/reactions/send_reaction';
import { sendMessage } from '../ts/messaging/sending/send_from_conversation';

const getConvo = (id: string) => ConvoHub.use().getOrThrow(id);

async function readMessages(id: string): Promise<MessageModel[]> {
  const what = { conversationId: id, limit: 100, skipTimerInit: true };
  return (await StoredMessages.getLastMessagesByConversation(what)).reverse();
}

async function find(id: string, text: string): Promise<MessageModel> {
  return (await readMessages(id)).find(message => message.get('body') === text)!;
}

const chat = {
  tellWhatIsRead: () => Storage.put(SettingsKey.settingsReadReceipt, true),
  write: (id: string, body: string) => sendMessage(getConvo(id), { body }),
  async answer(id: string, text: string, body: string): Promise<void> {
    const { sent_at: timestamp, source: author } = (await find(id, text)).attributes;
    await sendMessage(getConvo(id), { body, quote: { timestamp: timestamp!, author: author! } });
  },
  async react(id: string, text: string, emoji: string): Promise<void> {
    await sendMessageReaction((await find(id, text)).id, emoji);
  },
  read: (id: string) => markAllAsRead(getConvo(id)),
  async deleteForEveryone(id: string, text: string): Promise<void> {
    await deleteMessagesEverywhere(getConvo(id), [await find(id, text)]);
  },
  async letMessagesDisappear(id: string, seconds: number): Promise<void> {
    await updateExpireTimer(getConvo(id), {
      providedDisappearingMode: 'deleteAfterSend',
      providedExpireTimer: seconds,
      fromSync: false,
      fromConfigMessage: false,
      fromCurrentDevice: true,
    });
  },
  /** A line for each message that has a text, or had one. */
  async look(id: string): Promise<string[]> {
    const us = UserUtils.getOurPubKeyStrFromCache();
    return (await readMessages(id)).flatMap(message => {
      const { text, quote, reacts, status, isDeleted } = message.getPropsForMessage();
      if (isDeleted) return ['deleted'];
      if (!text) return [];
      const reactions = Object.entries(reacts ?? {}).map(
        ([emoji, { you }]) => `${emoji} ${you ? 'ours' : 'theirs'}`,
      );
      const answered = quote && `to ${quote.author === us ? 'us' : 'them'}`;
      return [[text, answered, status, ...reactions].filter(Boolean).join(', ')];
    });
  },
};

declare global {
  interface Window {
    chat: typeof chat;
  }
}

window.chat = chat;
