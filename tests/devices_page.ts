/** Functions in the main window for the test with several devices. */
import './inbox_page';
import { SettingsKey } from '../ts/data/settings_key';
import { Storage } from '../ts/data/storage';
import { UserUtils } from '../ts/identity/user';
import { writeNewAttachmentData } from '../ts/messaging/attachments/stored_files';
import { clearConversation } from '../ts/messaging/conversations/clear';
import { markAllAsRead } from '../ts/messaging/conversations/read_state';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { updateExpireTimer } from '../ts/messaging/disappearing/change_timer';
import { deleteMessagesEverywhere } from '../ts/messaging/messages/delete/delete_everywhere';
import type { MessageModel } from '../ts/messaging/messages/message';
import { StoredMessages } from '../ts/messaging/messages/stored_messages';
import { sendMessageReaction } from '../ts/messaging/reactions/send_reaction';
import { sendMessage } from '../ts/messaging/sending/send_message';
import { getState } from '../ts/store/page_store';

const getConvo = (id: string) => ConvoHub.use().getOrThrow(id);

async function readMessages(id: string): Promise<MessageModel[]> {
  const what = { conversationId: id, limit: 100, skipTimerInit: true };
  return (await StoredMessages.getLastMessagesByConversation(what)).reverse();
}

async function find(id: string, text: string): Promise<MessageModel> {
  return (await readMessages(id)).find(message => message.get('body') === text)!;
}

function findInside(value: unknown, word: string, place: string): string[] {
  if (typeof value === 'string') return value.includes(word) ? [place] : [];
  if (typeof value !== 'object' || value === null) return [];
  // `Object.entries` returns nothing for sets and maps.
  const entries =
    'values' in value ? [...(value as Set<unknown>).values()].entries() : Object.entries(value);
  return [...entries].flatMap(([name, inner]) => findInside(inner, word, `${place}.${name}`));
}

const chat = {
  turnOnReadReceipts: () => Storage.put(SettingsKey.settingsReadReceipt, true),
  write: (id: string, body: string) => sendMessage(getConvo(id), { body }),
  /** Sends the word as a text, as the name of a file and as its content. */
  async writeWithFile(id: string, word: string): Promise<void> {
    const data = new TextEncoder().encode(word);
    const path = await writeNewAttachmentData(data);
    const file = { path, fileName: `${word}.txt`, contentType: 'text/plain', size: data.length };
    await sendMessage(getConvo(id), { body: word, attachments: [file] });
  },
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
  clear: clearConversation,
  /** Trusts the contact, so that their files are downloaded automatically. */
  async trust(id: string): Promise<void> {
    getConvo(id).setIsTrustedForAttachmentDownload(true);
    await getConvo(id).commit();
  },
  /** Makes the window believe that it has lost or got back the focus. */
  pretendFocus(hasFocus: boolean): void {
    document.hasFocus = () => hasFocus;
    window.dispatchEvent(new Event(hasFocus ? 'focus' : 'blur'));
  },
  /** Returns where the word still occurs: in the page, and in which parts of the store. */
  findTraces(word: string): string[] {
    const page = document.documentElement.outerHTML.includes(word) ? ['the page'] : [];
    return [...page, ...findInside(getState(), word, 'the store')];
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
  /** Returns the time at which the message disappears. */
  readEnd: async (id: string, text: string) => (await find(id, text)).getExpiresAt()!,
  /**
   * Returns a text for each message, with its status and reactions. Returns "deleted" for deleted messages.
   */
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
