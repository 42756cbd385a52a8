/*
 * Plays a chat with one friend in a real page and records what floats up: first for unread
 * messages, then for messages and typing in the open chat, and last after leaving and reopening
 * it. The steps build on each other, because all share one growing record.
 */
import path from 'node:path';
import { expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from '../timeline/testing/timeline_page';

const inbox = shareInbox({
  module: path.join(import.meta.dirname, '../timeline/testing/timeline_page.ts'),
});

test('shows floating emoji for words such as "lol" in new messages and in the draft, but not in messages already read', async () => {
  const { page } = inbox;
  const bisi = await inbox.addFriend('Bisi');
  const receive = (text: string) =>
    page.evaluate(([id, text]) => window.timeline.receive(id, text), [bisi, text] as const);
  // The handle refers to the array inside the page, which the observer keeps filling. Each
  // `jsonValue` call therefore copies everything played so far.
  const played = await page.evaluateHandle(() => {
    const played: string[] = [];
    new MutationObserver(changes => {
      for (const { target, addedNodes } of changes) {
        if ((target as Element).className !== 'zl-emotion-layer') continue;
        for (const node of addedNodes) played.push(node.textContent || 'effect');
      }
    }).observe(document.body, { childList: true, subtree: true });
    return played;
  });
  const getPlayed = () => played.jsonValue();
  const open = (section: string) =>
    page.getByRole('button', { name: section, exact: true }).click();

  await receive('lol');
  await receive('miss you');
  // Wait until the list of chats shows both messages as unread.
  await inbox.findChat('Bisi, 2 unread').click();
  // The effect comes first because it starts at once, while even the first emoji waits for a
  // timer. Each emoji is emitted twice.
  await expect.poll(getPlayed).toEqual(['effect', '😂', '😂', '❤️', '❤️']);

  // If a message arrives right after its chat was opened, no emoji floats up. So repeat the message until one
  // does.
  const hearUntil = async (emoji: string, text: string) => {
    const hear = async () => {
      await receive(text);
      return getPlayed();
    };
    await expect.poll(hear, { interval: 500, timeout: 20_000 }).toContain(emoji);
  };
  await hearUntil('🎂', 'Happy birthday');
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await receive('so hungry');
  await page.getByText('hungry').waitFor();
  await page.getByTestId('message-input-text-area').pressSequentially('angry ');
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await page.keyboard.type('thanks ');
  await expect.poll(getPlayed).toContain('🙏');

  // When the chat is opened again, no emoji appear for its old messages.
  await page.getByTestId('chat-list').getByRole('button', { name: 'Bisi', exact: true }).waitFor();
  // Emoji still on screen must be gone before counting, so that none from the earlier steps lands
  // behind `before`.
  await page.waitForFunction(() => !document.querySelector('.zl-emotion-layer > *'));
  const before = (await getPlayed()).length;
  await open('Settings');
  await open('Chat');
  await hearUntil('🌙', 'good night');
  // A set, because `good night` may be received several times and each emoji can float up more
  // than once. An emoji of an old message would add a second member.
  expect(new Set((await getPlayed()).slice(before))).toEqual(new Set(['🌙']));
}, 90_000);
