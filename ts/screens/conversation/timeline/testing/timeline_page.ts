/** Fills conversations for tests and measurements, in the application's own window. */
import '../../../../../tests/inbox_page';
import { channels } from '../../../../data/channels';
import { Data } from '../../../../data/data';
import { updateLastMessage } from '../../../../messaging/conversations/last_message';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { removeMessage } from '../../../../messaging/conversations/remove_message';
import { refreshInMemoryDetails } from '../../../../messaging/conversations/unread_details';
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import { tell } from '../../../../shared/events';
import type { MessageAttributes } from '../../../../shared/message_records';
import { openConversationWithMessages } from '../../../../store/conversations/open_conversation';
import {
  openConversationExternal,
  setFocusedMessageId,
} from '../../../../store/conversations/slice';
import { addEffect } from '../../../../store/effects';
import { dispatch } from '../../../../store/page_store';
import { getPrimaryColor } from '../../../../ui/themes/current_theme';
import { showLook } from '../../../../ui/themes/switch_theme';
import type { ThemeId } from '../../../../ui/themes/theme_ids';
import { sleepFor } from '../../../../util/promise';
import { findLastAbove, getMessageElements, getMessageId } from '../message_elements';
import { describeEveryKind } from './every_kind';
import { endWatch, startWatch } from './watch_place';

const MINUTE = 60_000;
const AT_ONCE = 5_000;
const PORTION = 50;
/** The pause between two measurements, so that the work after the first one doesn't slow down the second. */
const PAUSE_MS = 100;

const timeline = {
  /**
   * Adds messages, one minute apart. The last one is two minutes old, and every third one is ours. Returns
   * their ids.
   */
  async fill(
    conversationId: string,
    count: number,
    change: Partial<MessageAttributes> = {},
  ): Promise<string[]> {
    const end = Date.now() - 2 * MINUTE;
    const messages = Array.from({ length: count }, (_, index): MessageAttributes => {
      const isOurs = index % 3 === 2;
      const sentAt = end - (count - 1 - index) * MINUTE;
      return {
        id: crypto.randomUUID(),
        conversationId,
        type: isOurs ? 'outgoing' : 'incoming',
        source: isOurs ? window.inbox.ourId() : conversationId,
        sent_at: sentAt,
        received_at: sentAt,
        body: `Message ${index + 1}`,
        unread: 0,
        ...(isOurs && { sent: true, sent_to: [conversationId] }),
        ...change,
      };
    });
    for (let start = 0; start < count; start += AT_ONCE) {
      await Data.saveMessages(structuredClone(messages.slice(start, start + AT_ONCE)));
    }
    return messages.map(({ id }) => id);
  },
  /**
   * Creates a chat with Bisi and a group with her and Chidi, both with every kind of message. Returns the ids
   * of Bisi and of the group.
   */
  async fillWithEveryKind(): Promise<{ bisi: string; group: string }> {
    const [bisi, chidi] = [
      await window.inbox.addFriend('Bisi'),
      await window.inbox.addFriend('Chidi'),
    ];
    const group = await ConvoHub.use().getOrCreateAndWait(`03${'7c'.repeat(32)}`, 'groupv2');
    group.setNonPrivateNameNoCommit('Family');
    group.setActiveAt(Date.now());
    await group.commit();
    const us = window.inbox.ourId();
    for (const conversationId of [bisi, group.id]) {
      const start = Date.now() - 60 * MINUTE;
      await timeline.fill(conversationId, 1, {
        body: 'Shall we meet?\nAt ten',
        source: bisi,
        sent_at: start,
      });
      const messages = describeEveryKind({ us, bisi, chidi, quotedAt: start });
      for (const [index, message] of messages.entries()) {
        await timeline.fill(conversationId, 1, {
          ...message,
          sent_at: start + (index + 1) * MINUTE,
        });
      }
    }
    return { bisi, group: group.id };
  },
  async setNickname(id: string, nickname: string): Promise<void> {
    await ConvoHub.use().getOrThrow(id).setNickname(nickname);
  },
  /** Returns all texts of the window that contain `text`, also those for screen readers. */
  findTexts(text: string): string[] {
    const elements = [...document.body.querySelectorAll('*')];
    const texts = elements.flatMap(element => [
      ...[...element.childNodes].map(node => (node instanceof Text ? node.data : '')),
      ...[...element.attributes].map(({ value }) => value),
    ]);
    return texts.filter(one => one.includes(text));
  },
  /**
   * Opens a chat and returns three times in milliseconds. `store`: until the store has the chat's messages.
   * `database`: how long the database takes to return them. `change`: how long a small change of the store takes.
   */
  async measureOpening(conversationId: string) {
    let start = performance.now();
    let store = Number.NaN;
    // Stop the clock when the store has the messages, because drawing them is measured separately.
    const stopListening = addEffect({
      actionCreator: openConversationExternal,
      effect() {
        store = performance.now() - start;
      },
    });
    await openConversationWithMessages(conversationId);
    stopListening();
    await sleepFor(PAUSE_MS);

    start = performance.now();
    const options = { messageId: null, returnQuotes: true };
    await channels.getMessagesByConversation(conversationId, options);
    const database = performance.now() - start;
    await sleepFor(PAUSE_MS);

    start = performance.now();
    dispatch(setFocusedMessageId(crypto.randomUUID()));
    const change = performance.now() - start;
    await sleepFor(PAUSE_MS);
    return { store, database, change };
  },
  setLook(theme: ThemeId, zoom: number): void {
    window.setZoomFactor(zoom);
    showLook({ theme, primaryColor: getPrimaryColor() });
  },
  /** Adds an unread message from the other person. */
  async receive(conversationId: string, body: string, source = conversationId): Promise<void> {
    const now = Date.now();
    const times = { sent_at: now, received_at: now };
    const [id] = await timeline.fill(conversationId, 1, { body, source, unread: 1, ...times });
    (await StoredMessages.getMessageById(id))!.dispatchMessageUpdate();
    await refreshInMemoryDetails(ConvoHub.use().getOrThrow(conversationId));
  },
  /** Updates the preview of the newest message in the list of chats. */
  updatePreview: (conversationId: string) =>
    updateLastMessage(ConvoHub.use().getOrThrow(conversationId)),
  /**
   * Adds many unread messages from the other person, in portions, as when the application fetches them from
   * the network.
   */
  async receiveMany(conversationId: string, count: number): Promise<void> {
    const start = Date.now();
    for (let received = 0; received < count; received += PORTION) {
      const ids = await Promise.all(
        Array.from({ length: Math.min(PORTION, count - received) }, async (_, index) => {
          const sent_at = start + received + index;
          const change = { body: `New ${received + index}`, unread: 1, sent_at };
          return (await timeline.fill(conversationId, 1, change))[0];
        }),
      );
      const messages = await StoredMessages.getMessagesById(ids);
      tell(
        'messagesChanged',
        messages.map(message => message.getMessageModelProps()),
      );
      await new Promise(requestAnimationFrame);
    }
  },
  async countUnread(conversationId: string): Promise<number> {
    return (await StoredMessages.getUnreadByConversation(conversationId, Number.MAX_SAFE_INTEGER))
      .length;
  },
  async change(messageId: string, change: Partial<MessageAttributes>): Promise<void> {
    const message = await StoredMessages.getMessageById(messageId);
    message?.set(change);
    await message?.commit();
  },
  async remove(messageId: string): Promise<void> {
    const message = await StoredMessages.getMessageById(messageId);
    if (message) await removeMessage(message.getConversation()!, messageId);
  },
  /**
   * Adds a message at the end, changes one above the view, and deletes another one there. Resolves when all
   * this is drawn. Keeps the very first message, by which the test recognises the start.
   */
  async disturb(conversationId: string): Promise<void> {
    const container = document.getElementById('messages-container')!;
    const elements = getMessageElements(container);
    const first = findLastAbove(elements, container.getBoundingClientRect().top);
    const [changed, removed] = first > 41 ? [elements[first - 40], elements[first - 41]] : [];
    await timeline.receive(conversationId, 'One more');
    if (changed) await timeline.change(getMessageId(changed), { body: 'Longer now. '.repeat(30) });
    if (removed) await timeline.remove(getMessageId(removed));
    // Wait until the changes are drawn. Otherwise the test could scroll to the messages before they have
    // changed.
    const isStale = () => changed?.isConnected && !changed.textContent?.includes('Longer now.');
    while (removed?.isConnected || isStale()) {
      await new Promise(requestAnimationFrame);
    }
  },
  startWatch,
  endWatch,
};

declare global {
  interface Window {
    timeline: typeof timeline;
  }
}

window.timeline = timeline;
