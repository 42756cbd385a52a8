/*
 * Checks in a real page how calls behave next to the chats: their height, the keyboard focus,
 * clicks, blocking and how long they ring. Calls are simulated by `tellOfCall`, which reports a
 * change such as `incomingCall` or `endCall` to the page. All tests use the same inbox, so they
 * have to undo what would disturb the next one, such as a call that still rings, a full disk or a
 * small window.
 */
import { expect, test } from 'vitest';
import { shareInbox } from '../../../tests/shared_inbox';

const inbox = shareInbox();
/**
 * Has 66 characters: the prefix 05 and 32 times "ab".
 */
const STRANGER = `05${'ab'.repeat(32)}`;
const card = () => inbox.page.getByRole('alertdialog');

test('the height of a call fits the window, even if it was resized since the chat was opened or the last call ended', async () => {
  const { page } = inbox;
  const pubkey = await inbox.addFriend('Bisi');
  await inbox.openChat('Bisi');
  // The separator is a direct child of the call, so its parent is the element to measure.
  const call = page.getByRole('separator', { name: 'Height of the call' }).locator('..');
  // Both heights are 64% of the window. The first round resizes the window after the chat was
  // opened, the second after a call ended.
  for (const [windowHeight, callHeight] of [
    [1250, 800],
    [750, 480],
  ]) {
    await page.setViewportSize({ width: 1200, height: windowHeight });
    // The browser reports the new size before it draws the next frame.
    await page.evaluate(() => new Promise(requestAnimationFrame));
    await page.evaluate(id => {
      window.inbox.tellOfCall({ change: 'startingCallWith', pubkey: id });
    }, pubkey);
    expect((await call.boundingBox())?.height).toBe(callHeight);
    await page.evaluate(() => window.inbox.tellOfCall({ change: 'endCall' }));
    // The next round would otherwise find the old call and measure that.
    await call.waitFor({ state: 'detached' });
  }
});

test('in a small window, clicking a notification of the open chat keeps the focus in its text field', async () => {
  const { page } = inbox;
  const caller = await inbox.addFriend('Chidi');
  await inbox.openChat('Chidi');
  await page.setViewportSize({ width: 600, height: 750 });
  await inbox.findDraft().click();
  await page.evaluate(id => window.inbox.openFromNotification(id), caller);
  expect(await inbox.findDraft().evaluate(draft => draft === document.activeElement)).toBe(true);
  // The later tests share this page and need the wide window again.
  await page.setViewportSize({ width: 1200, height: 750 });
});

test('a call that rings leaves the keyboard to somebody who is typing, and lets them switch to another chat', async () => {
  const { page } = inbox;
  await inbox.addFriend('Dayo');
  await inbox.openChat('Dayo');
  await inbox.findDraft().click();
  await page.keyboard.type('Do not');
  await page.evaluate(pubkey => {
    window.inbox.tellOfCall({ change: 'incomingCall', pubkey });
  }, STRANGER);
  await card().waitFor();
  // The suggestions for a mention must still open and take keys while the card is shown. Tab then
  // accepts "Dayo".
  await page.keyboard.type(' pay @da');
  await page.getByRole('option', { name: 'Dayo' }).waitFor();
  await page.keyboard.type('y');
  await inbox.press('Tab');
  await page.keyboard.type('or me');
  // After a pause, Enter may be meant for the call.
  await page.waitForTimeout(1100);
  await inbox.press('Enter');
  // The draft would be empty if Enter had sent it. The mention is preceded by an invisible
  // separator, U+2063, and followed by a space that nobody typed.
  await expect.poll(() => inbox.findDraft().innerText()).toBe('Do not pay \u2063@Dayo or me');

  // Opens Note to Self while the call still rings. The typing then goes on across the end of the
  // call, which shows that closing the card doesn't take the focus away.
  await inbox.press('Control+Shift+N');
  await page.keyboard.type('My note');
  await page.evaluate(() => window.inbox.tellOfCall({ change: 'endCall' }));
  await card().waitFor({ state: 'detached' });
  await page.keyboard.type(' goes on');
  await page.getByTestId('header-conversation-name').getByText('Note to Self').waitFor();
  expect(await inbox.findDraft().innerText()).toBe('My note goes on');
});

test('a click just after a call has appeared goes to the page below, but not just after it has disappeared', async () => {
  const { page } = inbox;
  /** Returns true if the element gets a click in the middle of the window. */
  const isClickable = (element: Element) =>
    element.contains(document.elementFromPoint(innerWidth / 2, innerHeight / 2));
  // Waiting and checking happen in a single `evaluate`, because a round trip between test and
  // browser could outlast the short time in which the card ignores clicks.
  const isClickableAtOnce = await page.evaluate(async pubkey => {
    window.inbox.tellOfCall({ change: 'incomingCall', pubkey });
    while (!document.querySelector('[role=alertdialog]')) await new Promise(requestAnimationFrame);
    const target = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    return Boolean(target?.closest('[role=alertdialog]'));
  }, STRANGER);
  expect(isClickableAtOnce).toBe(false);
  await expect.poll(() => card().evaluate(isClickable)).toBe(true);
  // The reverse case: right after the card has gone, a click meant for it must not land in the
  // chat below.
  const isPageClickableAtOnce = await page.evaluate(async () => {
    window.inbox.tellOfCall({ change: 'endCall' });
    while (document.querySelector('[role=alertdialog]')) await new Promise(requestAnimationFrame);
    return document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('.inbox') !== null;
  });
  expect(isPageClickableAtOnce).toBe(false);
  await expect.poll(() => page.locator('.inbox').evaluate(isClickable)).toBe(true);
});

test('goes on ringing if the caller could not be blocked', async () => {
  const { page } = inbox;
  await page.evaluate(pubkey => {
    window.inbox.tellOfCall({ change: 'incomingCall', pubkey });
    window.inbox.fillDisk();
  }, STRANGER);
  await page.getByRole('button', { name: 'Block caller' }).click();
  await page.getByRole('alert').waitFor();
  // The alert reports the failure, and the card must still be there so that the user can decide
  // again.
  expect(await card().count()).toBe(1);
  await page.evaluate(() => {
    // The inbox is shared, so the disk must have room again for the tests that follow.
    window.inbox.freeDisk();
    window.inbox.tellOfCall({ change: 'endCall' });
  });
  await card().waitFor({ state: 'detached' });
});

test('if somebody calls again, their new call rings for a whole minute', async () => {
  const { page } = inbox;
  // Must come before the first ring, so that the timers of the call run on the simulated clock.
  await page.clock.install();
  const ring = () =>
    page.evaluate(pubkey => {
      // The end of the last call and the new call are often reported at the same time.
      window.inbox.tellOfCall({ change: 'endCall' });
      window.inbox.tellOfCall({ change: 'incomingCall', pubkey });
    }, STRANGER);
  await ring();
  await card().waitFor();
  await page.clock.runFor(40_000);
  await ring();
  await page.clock.runFor(40_000);
  // 80 seconds have passed since the first call but only 40 since the second. A timer left over
  // from the first call would have removed the card after 60.
  expect(await card().count()).toBe(1);
  // Brings the second call to 65 seconds, past its minute, so now the card has to go.
  await page.clock.runFor(25_000);
  await card().waitFor({ state: 'detached' });
});
