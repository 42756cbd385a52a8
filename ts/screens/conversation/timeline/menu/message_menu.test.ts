/*
 * Tests the message menu and what hangs on it in a real page: reactions, replies, copying,
 * forwarding and the emoji picker. The tests share one inbox, so chats and messages stay from one
 * test to the next, and a menu left open would be in the way of what follows. Helpers on the
 * window object change the data from inside the page, while clicks and keys go through Playwright.
 * Since the page updates some time after each step, most checks poll or wait for an element
 * instead of reading once.
 */
import path from 'node:path';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { shareInbox } from '../../../../../tests/shared_inbox';
import type {} from '../../media/testing/media_page';

const inbox = shareInbox({
  module: path.join(import.meta.dirname, '../../media/testing/media_page.ts'),
});
// The first three tests add no messages of their own and rely on the ones created here.
beforeAll(async () => {
  await inbox.page.evaluate(() => window.timeline.fillWithEveryKind());
});

test('offers the actions that fit each kind of message, but no reactions to notices and to unsent or deleted messages', async () => {
  const { page } = inbox;
  await inbox.openChat('Family');
  await inbox.findMessage('What?').waitFor();
  const rest = ['Forward', 'Info', 'Select', 'Delete'];
  const [WITH_REACTIONS, WITHOUT] = [true, false];
  // Each case has the element to open the menu on, the exact entries in their order, and whether
  // the reaction bar appears. The link is a target of its own, because the menu has an additional
  // entry there.
  const cases: [Locator, string[], boolean][] = [
    [inbox.findMessage('What?'), ['Reply', 'Copy', ...rest], WITH_REACTIONS],
    [
      page.getByRole('link', { name: 'example.org' }),
      ['Reply', 'Copy', 'Forward', 'Copy URL', 'Info', 'Select', 'Delete'],
      WITH_REACTIONS,
    ],
    [inbox.findMessage('This one was not sent.'), ['Resend', 'Copy', ...rest], WITHOUT],
    [
      inbox.findMessage('Garden'),
      ['Forward', 'Copy Community URL', 'Info', 'Select', 'Delete'],
      WITH_REACTIONS,
    ],
    [inbox.findMessage('This message was deleted'), ['Select', 'Delete'], WITHOUT],
    [inbox.findMessage('Media saved by'), ['Select', 'Delete'], WITHOUT],
    [inbox.findMessage("can't be displayed"), ['Delete'], WITHOUT],
  ];
  const reactionBar = page.getByRole('button', { name: 'Toggle Emoji Picker' });
  for (const [target, rows, canReact] of cases) {
    expect(await inbox.openMenu(target)).toEqual(rows);
    // The bar may appear or vanish a moment after the menu, so its count is polled. The entries
    // serve as the message, to show which case has failed.
    await expect.poll(() => reactionBar.count(), { message: `${rows}` }).toBe(canReact ? 1 : 0);
    await page.keyboard.press('Escape');
    // The next case must not read the entries of this menu, so it waits until they have left the
    // page.
    await page.getByRole('menuitem').first().waitFor({ state: 'detached' });
  }
});

test('the entries of an open menu keep their places when the message has been sent', async () => {
  const { page } = inbox;
  await inbox.openChat('Bisi');
  const message = inbox.findMessage('This one was not sent.');
  const entries = await inbox.openMenu(message);
  // The element's id is the message id with "msg-" in front, and the helpers in the page want it
  // without.
  const id = (await message.getAttribute('id'))!.replace('msg-', '');
  await page.evaluate(id => window.timeline.change(id, { sent: true, errors: undefined }), id);
  // The message is sent now, so resending no longer makes sense. The entry is disabled instead of
  // removed, which would shift the ones below it.
  const resend = page.getByRole('menuitem', { name: 'Resend', disabled: true });
  await resend.waitFor();
  // An equal count also shows that no entry was added, although a sent message can be replied to.
  // Only the next opening offers the reply.
  expect(await page.getByRole('menuitem').count()).toBe(entries.length);
  await page.keyboard.press('Escape');
  await resend.waitFor({ state: 'detached' });
  expect(await inbox.openMenu(message)).toContain('Reply');
  await page.keyboard.press('Escape');
});

test('reactions keep their order while the pointer is on one of them, and are sorted by their count afterwards', async () => {
  const { page } = inbox;
  await inbox.openChat('Bisi');
  const message = inbox.findMessage('What?');
  const id = (await message.getAttribute('id'))!.replace('msg-', '');
  // Makes up as many senders as the count says: describe(0, 2) has the senders "050" and "051".
  const describe = (index: number, count: number) => {
    const senders = Array.from({ length: count }, (_, sender) => `05${sender}`);
    return { index, count, senders, you: false };
  };
  const react = async (sad: number, funny: number) => {
    const reacts = { '😢': describe(0, sad), '😂': describe(1, funny) };
    await page.evaluate(([id, reacts]) => window.timeline.change(id, { reacts }), [
      id,
      reacts,
    ] as const);
  };
  const chips = message.locator('[aria-pressed]');
  // The space between emoji and number is reduced to one blank. A reaction with a count of 1 shows
  // no number, which is why the first check expects the second emoji alone.
  const read = async () => (await chips.allTextContents()).map(text => text.replace(/\s+/, ' '));
  await react(2, 1);
  await expect.poll(read).toEqual(['😢 2', '😂']);
  // With the pointer here, the second reaction grows from 1 to 3 and overtakes the first, which
  // has 2. The numbers must change at once, but not the places, or a click could hit the wrong
  // emoji.
  await chips.first().hover();
  await react(2, 3);
  await expect.poll(read).toEqual(['😢 2', '😂 3']);
  // Any place outside the reactions would do. As soon as the pointer has left, they are sorted by
  // count.
  await inbox.findDraft().hover();
  await expect.poll(read).toEqual(['😂 3', '😢 2']);
});

test('adds and removes a reaction and starts a reply with the keyboard, while messages arrive', async () => {
  const { page } = inbox;
  const ada = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Ada');
    await window.timeline.fill(id, 30);
    return id;
  });
  await inbox.openChat('Ada');
  const message = inbox.findMessage('Message 30');
  await message.press('Enter');
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  // The message arrives while the menu is open. The keys below only work if this neither closes
  // the menu nor takes away the focus.
  await page.evaluate(id => window.timeline.receive(id, 'Are you there?'), ada);
  await inbox.findMessage('Are you there?').waitFor();
  // Tab goes from the menu to the reaction bar beside it, and Space then picks the emoji that has
  // the focus, which the next lines expect to be the heart.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  const chip = message.getByRole('button', { name: 'Red Heart', pressed: true });
  const hasFocus = (target: Locator) => target.evaluate(element => element.matches(':focus'));
  // The focus has to return to the message, or keyboard users would lose their place in the list.
  await expect.poll(() => hasFocus(message)).toBe(true);
  // Pressing a reaction of one's own takes it back. It was the only one, so its button disappears.
  await chip.press('Space');
  await chip.waitFor({ state: 'detached' });

  await inbox.openMenu(message);
  await page.getByRole('button', { name: 'Toggle Emoji Picker' }).press('Enter');
  // The picker opens with the focus in its search field. Escape has to bring it back to the
  // message, not to the button, which is gone with the menu.
  await expect.poll(() => hasFocus(page.locator('em-emoji-picker input[type=search]'))).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(() => hasFocus(message)).toBe(true);

  await inbox.openMenu(message);
  await page.getByRole('menuitem', { name: 'Reply' }).press('Enter');
  await page.getByTestId('quote-composition').waitFor();
  await expect.poll(() => hasFocus(page.getByTestId('message-input-text-area'))).toBe(true);
});

test('copies the text selected in a message, or else the whole message with the names that mentioned people have chosen, and replies after a double click beside the text', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Gozie');
    await window.timeline.fill(id, 1, { body: '\nBring that blue bag', sent_at: Date.now() - 1e6 });
    await window.timeline.fill(id, 10, { body: `Ask @${id}` });
    await window.timeline.setNickname(id, 'Fat Boss');
  });
  await inbox.openChat('Fat Boss');
  const [bag, other] = [inbox.findMessage('blue bag'), inbox.findMessage('Ask @Fat Boss')];
  // Selects the word "Bring" in the first message each time, then copies through the menu button
  // of the given message. It returns a function that reads the clipboard, so that callers can poll
  // until the text has been written.
  const copy = async (message: Locator) => {
    await bag.getByText('blue bag').dblclick({ position: { x: 5, y: 10 } });
    await message.locator('.zl-bubble').hover();
    await message.getByRole('button', { name: 'Message options' }).click();
    await page.getByRole('menuitem', { name: 'Copy' }).click();
    return () => page.evaluate(() => navigator.clipboard.readText());
  };
  // The selection is inside the message whose menu is used, so only the selected word is copied.
  await expect.poll(await copy(bag)).toBe('Bring');
  // The selection is in a different message here and doesn't count, so the whole text is copied.
  // The page shows the nickname "Fat Boss", which is private to this user, and the copy has the
  // name "Gozie" in its place.
  await expect.poll(await copy(other)).toBe('Ask @Gozie');
  // Puts "Bring" back into the clipboard. Otherwise the text from the step before would satisfy
  // the check of the keyboard below.
  const read = await copy(bag);
  await expect.poll(read).toBe('Bring');
  // The same with the keyboard. "Bring" is still selected.
  await other.press('Enter');
  await page.getByRole('menuitem', { name: 'Copy' }).press('Space');
  await expect.poll(read).toBe('Ask @Gozie');
  // A right click on a mention selects the name.
  await bag.getByText('blue bag').click();
  await inbox.openMenu(other.getByText('@Fat Boss'));
  await page.getByRole('menuitem', { name: 'Copy' }).press('Enter');
  await expect.poll(read).toBe('Ask @Gozie');
  // A double click on a word selects it, and the list doesn't reply while there is selected text.
  await bag.getByText('blue bag').dblclick({ position: { x: 5, y: 10 } });
  // The width is needed to reach a point 10 pixels from the right edge of the row, beside the
  // text. A double click there selects no word, so it starts a reply.
  const { width = 0 } = (await bag.boundingBox()) ?? {};
  await bag.dblclick({ position: { x: width - 10, y: 10 } });
  await page.getByTestId('quote-composition').getByText('blue bag').waitFor();
});

test('text can be pasted into the search field of the emoji picker with its context menu', async () => {
  const { page } = inbox;
  await inbox.addFriend('Chidi');
  await inbox.openChat('Chidi');
  await page.evaluate(() => navigator.clipboard.writeText('heart'));
  await page.keyboard.press('Control+e');
  const search = page.locator('em-emoji-picker input[type=search]');
  // The right click must reach the field's own menu and leave the picker open, or there would be
  // nothing to paste into.
  await search.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Paste' }).click();
  await expect.poll(() => search.inputValue()).toBe('heart');
  // The shortcut that has opened the picker also closes it.
  await page.keyboard.press('Control+e');
  await search.waitFor({ state: 'detached' });
});

test('forwards an album without its expired files, but not while others are being downloaded, and closes the list of receivers when the message is deleted', async () => {
  const { page } = inbox;
  const { withoutText, ...people } = await page.evaluate(async () => {
    const [ben, chike] = [
      await window.inbox.addFriend('Ben'),
      await window.inbox.addFriend('Chike'),
    ];
    // Sets up four messages: an album with two stored files and a lost one, a complete album, an
    // own message with a file still on its way, and an own album without text. The last is known
    // by its id, because there is no text to find it by.
    const picture = await window.media.drawPicture('garden');
    const album = [await window.media.store(picture), await window.media.store(picture)];
    const lost = { contentType: 'image/png', error: true };
    await window.media.add(ben, [...album, lost], { body: 'Two of three' });
    await window.media.add(ben, album, { body: 'The garden' });
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    const coming = { contentType: 'image/png', pending: true };
    await window.media.add(ben, [album[0], coming], { ...own, body: 'One so far' });
    const withoutText = await window.media.add(ben, [...album, lost], own);
    return { Ben: ben, Chike: chike, withoutText };
  });
  await inbox.openChat('Ben');
  const picture = page.locator(`#msg-${withoutText}`).getByRole('img').first();
  // Closes the menu again before it returns the entries, so that calls can follow each other.
  const readMenu = async (target: Locator) => {
    const actions = await inbox.openMenu(target);
    await page.keyboard.press('Escape');
    await page.getByRole('menuitem').first().waitFor({ state: 'detached' });
    return actions;
  };
  // There is no entry for copying, since this message has no text.
  const actions = ['Save', 'Reply', 'Forward', 'Info', 'Select', 'Delete'];
  expect(await readMenu(picture)).toEqual(actions);
  const tiles = inbox.findMessage('One so far').locator('[data-attachmentindex]');
  // Saving depends on the picture under the pointer, not on the message as a whole: the stored
  // tile offers it, and the one still being downloaded doesn't.
  expect(await readMenu(tiles.first())).toContain('Save');
  expect(await readMenu(tiles.last())).not.toContain('Save');
  const rows = page.getByRole('dialog').getByRole('button');
  // Forwards a message to Chike. While the list of receivers is open, it moves a chat to the top,
  // and checks that the receivers keep their order so that the click can't land on someone else.
  const forward = async (text: string, latest: 'Ben' | 'Chike') => {
    await inbox.openMenu(inbox.findMessage(text).locator('.message-body'));
    await page.getByRole('menuitem', { name: 'Forward' }).click();
    await rows.filter({ hasText: 'Chike' }).waitFor();
    const before = await rows.allTextContents();
    await page.evaluate(id => window.media.moveToTop(id), people[latest]);
    // Waits until the chat list has moved the chat to its first row. Without this, the comparison
    // below could run before the change and prove nothing.
    await expect.poll(() => inbox.findChat(latest).evaluate(row => row.style.top)).toBe('0px');
    expect(await rows.allTextContents()).toEqual(before);
    await rows.filter({ hasText: 'Chike' }).click();
  };
  // The lost file is left out and the other two are sent, with an alert about it.
  await forward('Two of three', 'Ben');
  await page.getByRole('alert').filter({ hasText: 'Attachment expired' }).waitFor();
  // A file that is still coming stops the whole message, since it may yet arrive and leaving it
  // out would lose it.
  await forward('One so far', 'Ben');
  await page.getByRole('alert').filter({ hasText: "Couldn't forward" }).waitFor();
  await forward('The garden', 'Chike');
  // Two of the three attempts have arrived, the latest one first. "Two of three" had three files
  // and arrives with two, and "One so far" is missing.
  await expect
    .poll(() => page.evaluate(id => window.media.look(id), people.Chike))
    .toEqual(['The garden, 2 files', 'Two of three, 2 files']);

  await inbox.openMenu(picture);
  await page.getByRole('menuitem', { name: 'Forward' }).click();
  await rows.filter({ hasText: 'Chike' }).waitFor();
  // The message is deleted after the receivers are shown, so there is nothing left to forward and
  // the list has to close by itself.
  await page.evaluate(id => window.timeline.remove(id), withoutText);
  await rows.first().waitFor({ state: 'detached' });
});

test('closes when its message is deleted', async () => {
  const { page } = inbox;
  // Adds a message with text and no files, and keeps its id for the deletion below.
  const message = await page.evaluate(async () =>
    window.media.add(await window.inbox.addFriend('Dayo'), [], { body: 'Too late' }),
  );
  await inbox.openChat('Dayo');
  await inbox.openMenu(inbox.findMessage('Too late'));
  await page.evaluate(id => window.timeline.remove(id), message);
  // Looks for the menu's own element instead of its entries, because an empty menu would have no
  // entries either.
  await page.locator('.contexify').waitFor({ state: 'detached' });
});
