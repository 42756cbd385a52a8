/*
 * Drives the chat list in a real page through the keyboard, the mouse and the visible texts. The
 * tests share one inbox: beforeAll fills it with two friends, and several tests rely on them or on
 * the order in which chats were added. Code inside evaluate runs in the page, where window.inbox
 * and window.timeline create friends and messages; the rest runs in the test process. Since the
 * page reacts with a delay, results are awaited or polled, and plain expectations follow only
 * after such a wait.
 */
import path from 'node:path';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { shareInbox } from '../../../tests/shared_inbox';
import type {} from '../conversation/timeline/testing/timeline_page';

/**
 * The path names the module with the timeline helpers. The empty type import above disappears when
 * the code is compiled and only makes their types known.
 */
const inbox = shareInbox({
  module: path.join(import.meta.dirname, '../conversation/timeline/testing/timeline_page.ts'),
});
beforeAll(async () => {
  await inbox.page.evaluate(async () => {
    // The name and the message contain markup on purpose: it has to appear as text. The 60 further
    // messages put distance between the found message and the end of the chat. Chidi has no
    // messages, so that chat shows "Say hi to Chidi" when it opens.
    const bisi = await window.inbox.addFriend('Bisi <b>');
    await window.timeline.fill(bisi, 1, { body: 'Bring bread and butter, not <i>jam</i>' });
    await window.timeline.fill(bisi, 60);
    await window.inbox.addFriend('Chidi');
  });
});

test('shows search results while the user is still typing, and opens a found message with the keyboard', async () => {
  const { page } = inbox;
  const field = page.getByTestId('search-input');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('bread and but', { delay: 5 });
  // With exact, only an element whose whole text is "bread" matches, so this waits for the found
  // word in an element of its own.
  await page.getByText('bread', { exact: true }).waitFor();
  // Enter goes from the field to the first result, and Space then opens it.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Space');
  await page.getByText('Bring bread and butter, not <i>jam</i>').waitFor();

  // Letters typed on the result of another chat go on with the search, not to the open chat.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('chi');
  await page.locator('[data-search-results]').getByText('Chidi').waitFor();
  await page.keyboard.press('Enter');
  // "chi" is already in the field, so the letters add up to "chidi is late". The first letter has
  // to bring the focus back to the field, because a space on a focused result would open it.
  await page.keyboard.type('di is late', { delay: 60 });
  expect(await field.inputValue()).toBe('chidi is late');
  expect(await inbox.findDraft().textContent()).toBe('');

  // The next search replaces the last one.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('nobody at all');
  await page.getByText('No results found for nobody at all').waitFor();
  await field.press('Escape');
  expect(await field.inputValue()).toBe('');
  // The filters are hidden during a search, so their return shows that it is over.
  await page.getByRole('tab', { name: 'All' }).waitFor();
});

test('keyboard shortcuts open Note to Self, and chats by their position, even if a filter hides them', async () => {
  const { page } = inbox;
  // No groups exist, so this filter hides all chats. The shortcuts have to work on the whole list
  // nevertheless.
  await page.getByRole('tab', { name: 'Groups' }).click();
  await page.getByText('Nothing here yet').waitFor();
  await page.keyboard.press('Control+Shift+n');
  await page.getByTestId('header-conversation-name').getByText('Note to Self').waitFor();
  // Chidi was added last and is therefore at the first position.
  await page.keyboard.press('Control+1');
  await page.getByText('Say hi to Chidi').waitFor();
  // If the chat is already open, it gets the keyboard back from the overlay for new chats.
  await page.keyboard.press('Control+n');
  await inbox.findButton('New Message').waitFor();
  await page.keyboard.press('Control+1');
  await page.keyboard.type('Hello');
  expect(await inbox.findDraft().textContent()).toBe('Hello');
  await page.keyboard.press('Control+w');
  await page.getByText('Say hi to Chidi').waitFor({ state: 'detached' });
});

test('sections, filters and chats can be chosen with Tab and Enter', async () => {
  const { page } = inbox;
  const press = async (target: Locator) => {
    const isFocused = () => target.evaluate(element => element === document.activeElement);
    // The limit of 40 steps makes an unreachable target fail at the expectation below, instead of
    // pressing Tab forever. A target that already has the focus needs no step.
    for (let steps = 0; steps < 40 && !(await isFocused()); steps++) {
      await page.keyboard.press('Tab');
    }
    expect(await isFocused()).toBe(true);
    await page.keyboard.press('Enter');
  };
  // Chat comes last, because the filters that follow belong to that section. In the same way, the
  // filters end with All, so that Chidi is listed whether or not the chat is unread.
  for (const name of ['Status', 'Calls', 'Wallet', 'Settings', 'Chat']) {
    const section = page.getByRole('navigation').getByRole('button', { name, exact: true });
    await press(section);
    await section.and(page.locator('[aria-current=page]')).waitFor();
  }
  for (const filter of ['Unread', 'All']) {
    await press(page.getByRole('tab', { name: filter }));
    await page.getByRole('tab', { name: filter, selected: true }).waitFor();
  }
  await press(inbox.findChat('Chidi'));
  await page.getByText('Say hi to Chidi').waitFor();
});

test('"Show Note to Self" adds Note to Self to the chat list, where a mark distinguishes it from a contact with the same name', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.inbox.addFriend('Note to Self'));
  await page.keyboard.press('Control+n');
  await page.getByRole('button', { name: 'Note to Self You' }).click();
  await page.getByTestId('header-conversation-name').click();
  await page.getByRole('button', { name: 'Show Note to Self' }).click();
  await page.getByRole('button', { name: 'Show', exact: true }).click();
  const rows = page.getByTestId('chat-list');
  // Both names have to match exactly. Otherwise "Note to Self" would also match the row labelled
  // "Note to Self, You", and the test couldn't tell the two apart.
  await rows.getByRole('button', { name: 'Note to Self, You', exact: true }).waitFor();
  await rows.getByRole('button', { name: 'Note to Self', exact: true }).waitFor();

  // Hiding it again removes it from the list, but does not close it.
  await page.getByRole('button', { name: 'Hide Note to Self' }).click();
  await page.getByRole('button', { name: 'Hide', exact: true }).click();
  await rows.getByRole('button', { name: 'Note to Self, You', exact: true }).waitFor({
    state: 'detached',
  });
  await page.keyboard.press('Escape');
  // The text field is still there, so the chat stayed open when its row went away.
  expect(await inbox.findDraft().count()).toBe(1);
});

test('opens a chat with a word of 50,000 letters without freezing', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const eve = await window.inbox.addFriend('Eve');
    await window.timeline.fill(eve, 1, { body: 'W'.repeat(50_000) });
  });
  await page.getByTestId('chat-list').getByText('Eve', { exact: true }).click();
  // A frozen page couldn't show the message, and this wait would run into its timeout.
  await inbox.findMessage('WWW').waitFor();
});

test('search results show names for mentioned people, include new messages, and open a long message with its whole text', async () => {
  const { page } = inbox;
  const dede = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Dede');
    // The stored text mentions Dede by id. The results have to show the name instead.
    await window.timeline.fill(id, 1, { body: `Ask @${id} for pineapples` });
    await window.timeline.fill(id, 1, { body: `@${id} buys pineapples at the market` });
    return id;
  });
  const field = page.getByTestId('search-input');
  // The spaces around the name mustn't keep the search from finding the chat.
  await field.fill(' Dede ');
  await page.getByRole('heading', { name: 'Conversations' }).waitFor();
  await field.fill('pineapple');
  const results = page.getByRole('button').filter({ hasText: 'pineapples' });
  // The message written last comes first in the results.
  await expect
    .poll(() => results.allInnerTexts())
    .toEqual([
      expect.stringContaining('@Dede buys pineapples'),
      expect.stringContaining('Ask @Dede for pineapples'),
    ]);
  // The search stores each of these letters as two characters. So a word after them has another position in
  // the stored text than in the message.
  const arabic = 'أ'.repeat(1000);
  // The lines before the Arabic letters have 1400 characters, so the word starts at 1400 + 1000 +
  // 7 = 2407 in the message. In the stored text each of those letters counts twice, which gives
  // 3407. Taking one position for the other would scroll to the wrong place.
  const long = `${'One more line\n'.repeat(100)}${arabic} and a pineapple${'\nThe end'.repeat(100)}`;
  // Arrives while the search is open, so the results have to pick it up without a change to the
  // term.
  await page.evaluate(([id, text]) => window.timeline.receive(id, text), [dede, long] as const);
  await page.getByText('and a pineapple').click();
  const message = inbox.findMessage('One more line');
  await message.waitFor();
  expect(await message.getByText('Read more').count()).toBe(0);
  // Measures the word and not the message, which is long and could be partly visible without it.
  // The walker goes through the text nodes until one contains the word, and a range around its
  // first letter gives the place on the screen. If no node contains it yet, the result is false
  // and the poll tries again.
  const isInView = () =>
    message.evaluate(element => {
      const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      const range = document.createRange();
      while (texts.nextNode()) {
        const { data } = texts.currentNode as Text;
        if (!data.includes('pineapple')) continue;
        range.setStart(texts.currentNode, data.indexOf('pineapple'));
        range.setEnd(texts.currentNode, data.indexOf('pineapple') + 1);
        const { top, bottom } = range.getBoundingClientRect();
        return top > 0 && bottom < innerHeight;
      }
      return false;
    });
  await expect.poll(isInView).toBe(true);
  await field.press('Escape');
});

test("if a change to a chat can't be saved, shows an error and keeps the old state", async () => {
  const { page } = inbox;
  const conversationId = await inbox.addFriend('Femi');
  const openMenu = () => inbox.openMenu(inbox.findChat('Femi'));
  // Opens the menu and clicks through the given entries, so two names lead into a submenu. If
  // several entries match a name, the last one is taken.
  const choose = async (...names: string[]) => {
    await openMenu();
    for (const name of names) await page.getByRole('menuitem', { name }).last().click();
  };
  // What the menu offers before any change. It is compared with the menu at the end, whose entries
  // depend on the state of the chat.
  const offered = await openMenu();
  await page.keyboard.press('Escape');
  await page.evaluate(() => window.inbox.fillDisk());
  // Functions, so that each change begins only after the error of the one before it has been
  // closed.
  const changes = [
    () => choose('Pin'),
    () => choose('Mark unread'),
    () => choose('Notifications', 'Mute'),
    async () => {
      await inbox.openDialog({ name: 'nickNameModal', options: { conversationId } });
      await page.getByTestId('nickname-input').fill('Dayo');
      await page.keyboard.press('Enter');
    },
    async () => {
      await choose('Block');
      await page.getByRole('dialog').getByRole('button', { name: 'Block' }).click();
    },
  ];
  for (const change of changes) {
    await change();
    await inbox.closeNotice('Something went wrong');
    // Closes a dialog that the failed change has left open, since it would cover the list for the
    // next one.
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  await page.evaluate(() => window.inbox.freeDisk());
  // Saving works again, and this change saves the whole conversation. If one of the failed changes above had
  // not been undone, it would now be saved, too.
  await choose('Mark unread');
  await choose('Mark read');
  // Each attempt first closes the menu that the last one opened, and then reads it anew.
  await expect.poll(() => page.keyboard.press('Escape').then(openMenu)).toEqual(offered);
  await page.getByRole('menuitem', { name: 'Notifications' }).click();
  // The disabled entry is the setting in force, so the failed "Mute" has left no trace.
  await page.getByRole('menuitem', { name: 'All Messages', disabled: true }).waitFor();
  await page.keyboard.press('Escape');
}, 60_000);

test('a deleted chat returns to the list when we write in it again, even without a network', async () => {
  const { page } = inbox;
  await inbox.addFriend('Ada');
  await inbox.openMenu(inbox.findChat('Ada'));
  await page.getByRole('menuitem', { name: 'Delete Conversation' }).click();
  await page.getByTestId('vessa-confirm-ok-button').click();
  await inbox.findChat('Ada').waitFor({ state: 'detached' });
  await page.keyboard.press('Control+n');
  await page.getByRole('button', { name: 'Ada' }).click();
  await inbox.findDraft().click();
  await page.keyboard.type('Are you there?');
  await page.keyboard.press('Enter');
  // The row has to return because of the message alone; nothing else puts the chat back.
  await inbox.findChat('Ada').waitFor();
  await inbox.findMessage('Are you there?').waitFor();
});

test('when the user blocks the focused chat or deletes it, the next chat gets the focus', async () => {
  const { page } = inbox;
  const cases = [
    { name: 'Ngozi', entry: 'Block', confirmation: 'Block' },
    { name: 'Ola', entry: 'Delete Conversation', confirmation: 'Delete' },
  ];
  // Each new friend goes to the top, so Uche is directly below the chat that is about to
  // disappear, in both cases.
  await inbox.addFriend('Uche');
  await inbox.findChat('Uche').waitFor();
  for (const { name, entry, confirmation } of cases) {
    await inbox.addFriend(name);
    // Playwright focuses the row before it presses the keys. The whole case uses the keyboard, so
    // the focus is never moved by a click.
    await inbox.findChat(name).press('Shift+F10');
    await page.getByRole('menuitem', { name: entry }).press('Enter');
    await page.getByRole('dialog').getByRole('button', { name: confirmation }).press('Enter');
    await inbox.findChat(name).waitFor({ state: 'detached' });
    await inbox.findChat('Uche').and(page.locator(':focus')).waitFor();
  }
});

/** Moves a chat to the top of the list, like a new message. */
const moveUp = (name: string, id: string) =>
  inbox.page.evaluate(
    async ([name, id]) => {
      // Runs in the page, which doesn't know the variables of the test, so name and id arrive
      // together as one argument.
      await window.inbox.addFriend(name, id);
      await window.timeline.setNickname(id, name);
    },
    [name, id] as const,
  );

test('the list keeps its order while the user is choosing a chat, except for what the user does', async () => {
  const { page } = inbox;
  const wale = await inbox.addFriend('Wale');
  await inbox.addFriend('Yinka');
  const readFirst = () =>
    page.getByTestId('chat-list').getByRole('button').first().getAttribute('aria-label');
  await inbox.findChat('Yinka').hover();
  await moveUp('Wale', wale);
  // Nothing should happen here, so there is no event to wait for. The pause gives a wrong move the
  // time to show.
  await page.waitForTimeout(500);
  expect(await readFirst()).toBe('Yinka');
  // Once the pointer has left the list, the move that was held back takes place.
  await page.mouse.move(0, 0);
  await expect.poll(readFirst).toBe('Wale');

  await inbox.openMenu(inbox.findChat('Yinka'));
  await page.getByRole('menuitem', { name: 'Pin' }).click();
  await inbox.findChat('Yinka').hover();
  // The pointer rests on the list again, but the user's own pin has to take effect anyway, within
  // a second.
  await expect.poll(readFirst, { timeout: 1000 }).toBe('Yinka');
});

test('a focused chat keeps the focus when a new message moves it out of view', async () => {
  const { page } = inbox;
  const id = await inbox.addFriend('Guest 10');
  // Adds 29 chats above Guest 10, which pushes it far down the list.
  for (let number = 11; number < 40; number++) await inbox.addFriend(`Guest ${number}`);
  const list = page.getByTestId('chat-list');
  const row = inbox.findChat('Guest 10');
  // The list only creates rows near the visible part, so it is scrolled in steps of 200 pixels
  // until this one exists.
  while ((await row.count()) === 0) await list.evaluate(element => element.scrollBy(0, 200));
  await row.focus();
  await moveUp('Guest 10', id);
  // A negative top means that the row is now above the window, while the list stays scrolled down.
  // The row must remain in the document all the same, because removing a focused element loses the
  // focus.
  await expect
    .poll(() => row.evaluate(element => element.getBoundingClientRect().top))
    .toBeLessThan(0);
  await row.and(page.locator(':focus')).waitFor();
});
