/*
 * Drives a real page and checks where the message list scrolls, what it loads and which messages
 * count as read. Each test creates a chat of its own inside the page, opens it by name, and then
 * acts through the mouse, the keyboard or arriving messages. All tests use the one `inbox` created
 * at the top, so chat names must differ, and a test that resizes the window or fills the disk
 * undoes this at its end. Scrolling, loading and marking as read finish some time after the call
 * that causes them, so most results are polled instead of read once.
 */
import path from 'node:path';
import { expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from './testing/timeline_page';

/**
 * The module is handed over as an absolute path. The type import above is erased when the code
 * runs and only makes `window.timeline` known to the type checker.
 */
const inbox = shareInbox({ module: path.join(import.meta.dirname, 'testing/timeline_page.ts') });

/**
 * Waits for a message to be drawn, so that the caller does not measure an empty list. A chat
 * without messages would make it time out.
 */
async function open(name: string): Promise<void> {
  await inbox.openChat(name);
  await inbox.page.locator('.message-body').first().waitFor();
}

/**
 * The match must be exact, because "New 1" would otherwise also find "New 10", and `evaluate`
 * fails if several elements match. It also waits for the element to exist.
 */
const isInView = (text: string) =>
  inbox.page
    .locator('#messages-container')
    .getByText(text, { exact: true })
    .evaluate(element => {
      const { top, bottom } = element.getBoundingClientRect();
      const view = element.closest('#messages-container')!.getBoundingClientRect();
      // A message that is cut off at either edge does not count, so one that is taller than the
      // view gives false.
      return top >= view.top && bottom <= view.bottom;
    });

test('messages in view stay in place while others are added, changed or deleted', async () => {
  const { page } = inbox;
  const id = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Long');
    await window.timeline.fill(id, 300);
    return id;
  });
  await open('Long');
  const list = page.locator('#messages-container');
  // The browser sends wheel events to whatever lies under the pointer, so the pointer has to be
  // over the list before any scrolling.
  await list.hover();
  // The watch compares the first frame with the places found at this moment. Started before the
  // chat is open, it would record the moves of opening, too.
  await page.evaluate(() => window.timeline.startWatch());
  // Scrolling up by 200 pixels moves the messages down by 200. A frame that takes in two turns of
  // the wheel shows a move of 400.
  const step = 200;
  const first = page.getByText('Message 1', { exact: true });
  const isAtTop = () => list.evaluate(view => view.scrollTop === 0);
  // Scroll until the first message is drawn. The wheel may reach the top before the next page is loaded.
  for (let steps = 1; !((await first.count()) && (await isAtTop())); steps++) {
    await page.mouse.wheel(0, -step);
    // Runs at steps 5, 10, 15 and so on, so that the list changes in the middle of scrolling,
    // while the watch is measuring.
    if (steps % 5 === 0) await page.evaluate(id => window.timeline.disturb(id), id);
  }
  const { moves, movesToEdge, tornFrames } = await page.evaluate(() => window.timeline.endWatch());
  // A frame that shares no message with the one before yields no distance, so such a jump would go
  // unnoticed by the checks of the moves below.
  expect(tornFrames).toBe(0);
  // Moves of 200 and 400 pass. A move of -200 goes against the scrolling, and one of 230 contains
  // 30 pixels that no wheel event asked for, so both would be listed in the failure.
  expect(moves.filter(move => move <= 0 || move % step !== 0)).toEqual([]);
  // A move that ends at the upper edge can be shorter than a whole step.
  expect(movesToEdge.filter(move => move <= 0)).toEqual([]);
}, 90_000);

// The stages for the first chat build on each other: each one leaves the list at its end, where
// the next one has to begin.
test('scrolls to new messages at the end, and opens a chat at its first unread message', async () => {
  const { page } = inbox;
  const ada = await page.evaluate(async () => {
    const [ada, chidi] = [
      await window.inbox.addFriend('Ada'),
      await window.inbox.addFriend('Chidi'),
    ];
    await window.timeline.fill(ada, 100);
    await window.timeline.fill(chidi, 140);
    // The unread messages follow 140 read ones, so the line above them lies inside the chat, with
    // 40 messages below it.
    await window.timeline.fill(chidi, 40, { unread: 1, type: 'incoming', body: 'New' });
    return ada;
  });
  await open('Ada');
  await page.evaluate(async id => {
    // The first call is not awaited before the second starts, so both messages are being received
    // at the same time.
    const first = window.timeline.receive(id, 'Are you there?');
    await Promise.all([first, window.timeline.receive(id, 'Answer me!')]);
  }, ada);
  await expect.poll(() => isInView('Answer me!')).toBe(true);
  // As many messages as just fit in the view.
  const list = page.locator('#messages-container');
  // The distance between the lower ends of the last two messages is the height of one. With ends
  // at 660 and 700 and the view starting at 100, (700 - 100 - 10) / 40 is 14.75, so 14 messages
  // fit. The 10 pixels are left as a margin.
  const count = await list.evaluate(view => {
    const [before, last] = [...view.querySelectorAll('.readable-message')]
      .slice(-2)
      .map(message => message.getBoundingClientRect().bottom);
    const { top } = view.getBoundingClientRect();
    return Math.floor((last - top - 10) / (last - before));
  });
  // Without `as const`, the type would be an array of mixed strings and numbers, and the callback
  // could not tell the id from the count.
  await page.evaluate(([id, count]) => window.timeline.receiveMany(id, count), [
    ada,
    count,
  ] as const);
  // The texts are numbered from 0, so the last of `count` messages is "New" with `count - 1`.
  await expect.poll(() => isInView(`New ${count - 1}`)).toBe(true);
  const toEnd = () => list.evaluate(view => view.scrollHeight - view.clientHeight - view.scrollTop);
  // `scrollTop` can be a fraction while the two heights are rounded, so the rest at the very end
  // need not be exactly 0.
  expect(await toEnd()).toBeLessThan(1);
  // While the pointer moves, nothing changes its place, so that the user clicks the right message.
  const shift = await list.evaluate(async (view, id) => {
    const last = [...view.querySelectorAll('.readable-message')].at(-1)!;
    const { top } = last.getBoundingClientRect();
    const movePointer = () => view.dispatchEvent(new PointerEvent('pointermove'));
    movePointer();
    // Receiving takes an unknown time, so the movement is repeated every 50 ms until the new
    // message has been drawn and measured.
    const timer = setInterval(movePointer, 50);
    await window.timeline.receive(id, 'One more');
    while (!view.textContent.includes('One more')) await new Promise(requestAnimationFrame);
    // The text is in the document now, but scrolling may follow its layout. One more frame gives
    // such a scroll the chance to show up in the measurement.
    await new Promise(requestAnimationFrame);
    clearInterval(timer);
    // Positive if the message has moved up, as it would if the list had scrolled to the new end.
    return top - last.getBoundingClientRect().top;
  }, ada);
  expect(shift).toBe(0);
  // The timer has been cleared, so the pointer rests and the list must now catch up without
  // further input.
  await expect.poll(toEnd).toBeLessThan(1);
  // A click just after the messages have moved would hit the wrong one, so it is ignored.
  const clicks = await list.evaluate(async (view, id) => {
    const message = [...view.querySelectorAll('.readable-message')].at(-3)!;
    const click = () => {
      // The last small steps of a hand.
      for (const clientX of [500, 501]) {
        window.dispatchEvent(new PointerEvent('pointermove', { clientX }));
      }
      // The event has to be cancelable, or `preventDefault` would have no effect on it and the
      // click would never appear as ignored. Button 2 is the right one.
      const event = { bubbles: true, cancelable: true, detail: 1, button: 2 };
      // `dispatchEvent` returns false if a listener has called `preventDefault`, which is how an
      // ignored click is recognized.
      return message.dispatchEvent(new MouseEvent('mousedown', event)) ? 'opens a menu' : 'ignored';
    };
    const { top } = message.getBoundingClientRect();
    await window.timeline.receive(id, 'The last one');
    // Waits for the move itself, not for the new text, because the click has to come right after
    // the message has changed its place.
    while (message.getBoundingClientRect().top === top) await new Promise(requestAnimationFrame);
    // The observers of this frame have run when the next one begins.
    await new Promise(requestAnimationFrame);
    const first = click();
    // The same click on the same message must work after this pause, so clicks may be ignored for
    // less than 400 ms only.
    await new Promise(resolve => setTimeout(resolve, 400));
    return [first, click()];
  }, ada);
  expect(clicks).toEqual(['ignored', 'opens a menu']);
  await open('Chidi');
  await expect.poll(() => isInView('Unread messages')).toBe(true);
});

// With 1,040 messages in the chat, the limits below tell loading and marking by need apart from
// doing it for all of them at once.
test('when more messages arrive than fit in the view, stays at the first one, and loads and marks the others as read only on scrolling', async () => {
  const { page } = inbox;
  const id = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Femi');
    await window.timeline.fill(id, 40);
    return id;
  });
  await open('Femi');
  const list = page.locator('#messages-container');
  const countUnread = () => page.evaluate(id => window.timeline.countUnread(id), id);
  const countLoaded = () => list.locator('.readable-message').count();
  await page.evaluate(id => window.timeline.receiveMany(id, 1000), id);
  await expect.poll(() => isInView('Unread messages')).toBe(true);
  await expect.poll(() => isInView('New 0')).toBe(true);
  await expect.poll(countUnread).toBeLessThan(1000);
  // Together with the poll before, this leaves 951 to 999 unread: at least one message has been
  // marked, but fewer than 50.
  expect(await countUnread()).toBeGreaterThan(950);
  expect(await countLoaded()).toBeLessThan(400);

  await list.hover();
  // Messages are loaded in parts as the list scrolls, so the last one has to be approached in many
  // steps.
  while ((await list.getByText('New 999', { exact: true }).count()) === 0) {
    await page.mouse.wheel(0, 2000);
  }
  // "New 999" may be drawn below the view. One long scroll brings the list to its end, so that the
  // remaining messages can be marked.
  await page.mouse.wheel(0, 10_000);
  await expect.poll(countUnread).toBe(0);
  // All 1,000 new messages have been passed by now, so the count stays this low only if messages
  // are also removed from the list.
  await expect.poll(countLoaded).toBeLessThan(400);
}, 40_000);

test('returns to the same place after another section was open, or to the first message that has arrived meanwhile', async () => {
  const { page } = inbox;
  const id = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Ife');
    await window.timeline.fill(id, 100);
    return id;
  });
  await open('Ife');
  const list = page.locator('#messages-container');
  const findTop = () =>
    inbox.findMessage('Message 80').evaluate(one => one.getBoundingClientRect().top);
  await list.hover();
  await page.mouse.wheel(0, -500);
  // The button shows that the list has noticed it is away from its end. Only then is there a place
  // to return to.
  await page.getByTestId('scroll-to-bottom-button').waitFor();
  const top = await findTop();
  await inbox.openSection('Status');
  await inbox.openSection('Chat');
  // With 0 digits, `toBeCloseTo` accepts a difference of less than half a pixel.
  await expect.poll(findTop).toBeCloseTo(top, 0);

  await list.hover();
  await page.mouse.wheel(0, 10_000);
  // The chat must be left at its end this time. The messages then arrive while another section is
  // open.
  await page.getByTestId('scroll-to-bottom-button').waitFor({ state: 'detached' });
  await inbox.openSection('Status');
  await page.evaluate(id => window.timeline.receiveMany(id, 50), id);
  await inbox.openSection('Chat');
  await expect.poll(() => isInView('Unread messages')).toBe(true);
  await expect.poll(() => isInView('New 0')).toBe(true);
  // Of the 50 messages, more than 10 must still be unread, so returning must not mark the whole
  // chat as read.
  expect(await page.evaluate(id => window.timeline.countUnread(id), id)).toBeGreaterThan(10);
});

test('while the user scrolls, the date at the top edge hides the wider date of an earlier day beneath it', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Dele');
    // Months count from 0, so this is 24 December 2020. A date from another year makes the wider
    // text.
    await window.timeline.fill(id, 1, { sent_at: new Date(2020, 11, 24).getTime() });
    // `setHours` returns the timestamp, here the start of today, so the chat contains messages of
    // exactly two days.
    await window.timeline.fill(id, 40, { sent_at: new Date().setHours(0, 0, 0, 0) });
  });
  await open('Dele');
  await page.locator('#messages-container').hover();
  await page.mouse.wheel(0, -100);
  await expect.poll(() => page.locator('[id^=date-break-]:visible').count()).toBe(1);
});

test('when a chat is opened, marks messages as read that are older than our last message', async () => {
  const { page } = inbox;
  const efe = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Efe');
    const sent_at = Date.now() - 60_000;
    await window.timeline.fill(id, 1, { body: 'Hello?', unread: 1, sent_at });
    const ours = { type: 'outgoing', source: window.inbox.ourId() } as const;
    // One millisecond is enough to make our message the newer of the two.
    await window.timeline.fill(id, 1, { ...ours, body: 'I am here', sent_at: sent_at + 1 });
    return id;
  });
  await open('Efe');
  await expect.poll(() => page.evaluate(id => window.timeline.countUnread(id), efe)).toBe(0);
});

test('removes the line "Unread messages" at the end of the chat, even if another device has read the messages', async () => {
  const { page } = inbox;
  const unread = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Halima');
    // `fill` returns the ids of the new messages, which are needed to change them later.
    return window.timeline.fill(id, 40, { unread: 1, type: 'incoming' });
  });
  await open('Halima');
  const line = page.locator('#messages-container').getByText('Unread messages');
  await line.waitFor();
  await page.evaluate(async ids => {
    // The new body makes each change visible in the list, as the unread state alone could not be
    // polled there.
    for (const id of ids) await window.timeline.change(id, { unread: 0, body: 'Read' });
  }, unread);
  // All 40 changes must have arrived before the scrolling, or reaching the end could itself mark
  // some messages as read.
  await expect.poll(() => page.getByText('Read', { exact: true }).count()).toBe(40);
  await page.locator('#messages-container').hover();
  await page.mouse.wheel(0, 10_000);
  await line.waitFor({ state: 'detached' });
});

test('opens a chat that is marked as unread, and scrolls to its end, even if the disk is full', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    await window.timeline.fill(await window.inbox.addFriend('Ginika'), 100);
  });
  await inbox.openMenu(inbox.findChat('Ginika'));
  await page.getByRole('menuitem', { name: 'Mark unread' }).click();
  // The mark has to be in place before the disk is filled, so that opening the chat is what meets
  // the full disk.
  await inbox.findChat('Ginika').getByLabel('Marked unread').waitFor();
  await page.evaluate(() => window.inbox.fillDisk());
  await inbox.openChat('Ginika');
  // Focusing the message scrolls to it.
  await inbox.findMessage('Message 70').focus();
  const button = page.getByTestId('scroll-to-bottom-button');
  await button.press('Enter');
  await button.waitFor({ state: 'detached' });
  // The message is out of sight now, so the text field has the focus again.
  await inbox.findDraft().and(page.locator(':focus')).waitFor();
  await page.evaluate(() => window.inbox.freeDisk());
});

test('after jumping to the oldest message, stays there, even if the window is taller than the messages loaded at once', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Dayo');
    // Ten days ago, so that this message is older than the 300 that follow.
    const timestamp = Date.now() - 864_000_000;
    await window.timeline.fill(id, 1, { body: 'The very first', sent_at: timestamp });
    await window.timeline.fill(id, 300);
    // The quote names its message by time and author, so `timestamp` must equal the `sent_at` of
    // the first message.
    const quote = { timestamp, author: id };
    await window.timeline.fill(id, 1, { body: 'Remember?', quote, sent_at: Date.now() });
  });
  await page.setViewportSize({ width: 1200, height: 2000 });
  await open('Dayo');
  const list = page.locator('#messages-container');
  await list.getByText('The very first').click();
  // It is enough that this message is attached: it shows that messages after the oldest have been
  // loaded, even if they lie below the view.
  await list.getByText('Message 70', { exact: true }).waitFor({ state: 'attached' });
  // If loading more messages had pulled the view along, it would be much farther from the top.
  expect(await list.evaluate(view => view.scrollTop)).toBeLessThan(100);
  await page.setViewportSize({ width: 1200, height: 800 });
});

test('shows the times and dates of messages in the new time zone when the user travels', async () => {
  const { page } = inbox;
  // Playwright takes a time zone only when a context is created. The DevTools protocol can change
  // it while the page is open.
  const emulation = await page.context().newCDPSession(page);
  const travel = (timezoneId: string) =>
    emulation.send('Emulation.setTimezoneOverride', { timezoneId });
  await travel('UTC');
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Gozie');
    for (const time of ['22:30', '23:30']) {
      const sent_at = Date.parse(`2025-01-03T${time}Z`);
      await window.timeline.fill(id, 1, { body: 'Hi ', sent_at });
    }
  });
  await open('Gozie');
  const list = page.locator('#messages-container');
  await expect
    .poll(() => list.innerText())
    .toMatch(/^3 January 2025\s+Hi\s+22:30\s+Hi\s+23:30\s*$/);
  // Lagos is one hour ahead of UTC, so 22:30 becomes 23:30 on the same day, but 23:30 becomes
  // 00:30 on the next. A second date must therefore appear between the two messages.
  await travel('Africa/Lagos');
  await expect
    .poll(() => list.innerText(), { timeout: 20_000 })
    .toMatch(/^3 January 2025\s+Hi\s+23:30\s+4 January 2025\s+Hi\s+00:30\s*$/);
  await emulation.detach();
}, 40_000);

test('draws every kind of message, confirms before opening a link, and jumps from a quote to its message', async () => {
  const { page } = inbox;
  const { bisi, group } = await page.evaluate(() => window.timeline.fillWithEveryKind());
  await open('Family');
  const list = page.locator('#messages-container');
  for (const text of [
    'Garden',
    'Media saved by Bisi',
    'This message was deleted',
    'Missed voice call',
    'Failed to send',
  ]) {
    await list.getByText(text).last().waitFor();
  }

  await list.getByRole('link', { name: 'example.org' }).click({ button: 'middle' });
  await page.getByRole('dialog').getByText('https://example.org').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await list.getByText('Shall we meet?…').click();
  await expect
    .poll(() => list.getByText('At ten').evaluate(text => text.getBoundingClientRect().top))
    .toBeLessThan(300);

  await list.locator('article', { hasText: 'Yes!' }).last().press('Enter');
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  // Closes the menu again, so that it does not cover the message that is double-clicked next.
  await page.getByRole('menuitem', { name: 'Reply' }).press('Escape');

  const item = list.locator('article', { hasText: 'What?' }).last();
  // `boundingBox` gives null for an element that is not visible, hence the default.
  const { width = 0 } = (await item.boundingBox()) ?? {};
  await item.dblclick({ position: { x: width - 10, y: 20 } });
  await page.getByTestId('quote-composition').getByText('What?').waitFor();

  // A new nickname replaces the old name in all messages and in the list of chats.
  await page.evaluate(
    async ({ group, bisi }) => {
      // The message contains the id, not the name. Its sender mentions herself, so the name
      // appears twice in the preview, and both places must follow the nickname.
      await window.timeline.receive(group, `I am @${bisi}`, bisi);
      window.timeline.updatePreview(group);
    },
    { group, bisi },
  );
  const row = page.getByTestId('chat-list').getByRole('button', { name: 'Family' });
  await row.getByText('Bisi: I am @Bisi').waitFor();
  await page.evaluate(id => window.timeline.setNickname(id, 'Little sister'), bisi);
  await row.getByText('Little sister: I am @Little sister').waitFor();
  const findOldName = () => page.evaluate(() => window.timeline.findTexts('Bisi'));
  await expect.poll(findOldName).toEqual([]);
});

test('an invisible character in a message cannot reverse the address of a link', async () => {
  await inbox.addFriend('Eve');
  // The chat has no messages yet, so `open` would wait in vain for the first one.
  await inbox.openChat('Eve');
  // U+202E makes the characters after it run from right to left, so the text would read as the
  // address of another site.
  await inbox.findDraft().fill('\u202E:ereh yaP https://evil.example/moc.knab//:sptth');
  await inbox.press('Enter');
  const link = inbox.page.getByRole('link', { name: 'evil.example' });
  // Measures the left edges of the first and the last character of the link. Reversed text would
  // put the first one to the right of the last.
  const [start, end] = await link.evaluate(({ firstChild }) =>
    [0, firstChild!.textContent!.length - 1].map(index => {
      const range = document.createRange();
      range.setStart(firstChild!, index);
      range.setEnd(firstChild!, index + 1);
      return range.getBoundingClientRect().left;
    }),
  );
  expect(start).toBeLessThan(end);
});
