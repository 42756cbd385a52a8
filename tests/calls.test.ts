/*
 * Plays whole calls between the windows of Amaka and Bisi, from ringing to the entry in the call
 * log, and checks what each side hears, sees, records and leaves open. Clicks and keys go through
 * the page, while functions of window.inCalls read or simulate the rest. The tests share one pair
 * of windows and have to run in the order written: a test starts with the log, the chosen devices
 * and the open section that the ones before it left behind. Since both sides work at their own
 * pace, results that depend on the other side are polled or waited for.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { button, type Callers, startCallers } from './callers';
import type { Inbox } from './inbox';

/**
 * Allows a minute for steps that depend on the other window or on the relay. Both expect.poll and
 * the locators take this object, because both read a field named timeout.
 */
const PATIENCE = { timeout: 60_000 };

let callers: Callers;
let amaka: Inbox;
let bisi: Inbox;

beforeAll(async () => {
  callers = await startCallers();
  ({ amaka, bisi } = callers);
}, 180_000);
// If the start failed, callers was never assigned, and the question mark keeps a second error from
// hiding the first.
afterAll(() => callers?.stop());

const received = ({ page }: Inbox) => page.evaluate(() => window.inCalls.received());
const openDevices = ({ page }: Inbox) => page.evaluate(() => window.inCalls.openDevices());
const log = ({ page }: Inbox) => page.evaluate(() => window.inCalls.log());

test('calls carry sound and video both ways without revealing network addresses', async () => {
  await bisi.openChat('Amaka');
  await button(bisi, 'Emoji').click();
  const emojiPanel = bisi.page.locator('em-emoji-picker');
  await emojiPanel.waitFor();
  await button(amaka, 'Video call').click();
  // Press Enter instead of clicking: the button is animated, and the test tool waits for a button to stand
  // still before it clicks.
  await button(bisi, 'Accept').press('Enter', PATIENCE);
  // The panel would cover the call.
  await emojiPanel.waitFor({ state: 'detached' });
  // From here, Tab leads to the buttons of the call.
  const hasFocus = (area: Element) => area === document.activeElement;
  // The call area itself has to hold the focus, not a button in it. Polling is needed because the
  // focus may move only after the panel has gone.
  await expect
    .poll(() => bisi.page.getByLabel('Call', { exact: true }).evaluate(hasFocus))
    .toBe(true);
  // This is the energy of the received sound, so silence alone would leave it at 0.
  await expect.poll(async () => (await received(amaka)).sounds, PATIENCE).toBeGreaterThan(0);
  await expect.poll(async () => (await received(bisi)).sounds, PATIENCE).toBeGreaterThan(0);
  // At least six decoded pictures are needed, so a single still picture does not pass.
  await expect.poll(async () => (await received(bisi)).pictures, PATIENCE).toBeGreaterThan(5);

  for (const { page } of [amaka, bisi]) {
    const candidates = (await page.evaluate(() => window.inCalls.description())).match(
      /candidate:.*/g,
    );
    // If no candidate is found, match returns null and the loop below would check nothing, so the
    // length is tested first.
    expect(candidates?.length).toBeGreaterThan(0);
    for (const candidate of candidates ?? []) {
      // Candidates of other types would carry an address of the caller's own. A relay candidate
      // can name one too, after raddr, so that has to be zeros.
      expect(candidate).toContain('typ relay raddr 0.0.0.0');
    }
  }

  // After unmuting, the microphone that was in use before must be used again, not the first one.
  await button(amaka, 'Mute device').click();
  // Picks the second microphone, so that falling back to the first one after Unmute would be
  // noticed below.
  await amaka.page.getByRole('menuitem', { name: 'Fake Audio Input 2' }).click();
  await button(amaka, 'Mute').click();
  await button(amaka, 'Unmute').click();
  await button(amaka, 'Mute device').click();
  await amaka.page.locator('[aria-current=true]', { hasText: 'Fake Audio Input 2' }).waitFor();
  await amaka.press('Escape');
  await button(amaka, 'Speaker device').click();
  await amaka.page.getByRole('menuitem', { name: 'Fake Audio Output 2' }).click();
  // The speaker in use vanishes from the list, and the call has to move to the default one, which
  // the menu then marks as current.
  await amaka.page.evaluate(() => window.inCalls.unplug('Fake Audio Output 2'));
  await button(amaka, 'Speaker device').click();
  await amaka.page.locator('[aria-current=true]', { hasText: 'Fake Default Audio' }).waitFor();
  await amaka.press('Escape');
  // Without a name the filter compares each label with undefined and drops none, so the second
  // speaker is back.
  await amaka.page.evaluate(() => window.inCalls.unplug());
  await button(amaka, 'Speaker').click();

  // Leaves the chat during the call. The call has to go on, and the button with Bisi's name has to
  // lead back to its controls.
  await amaka.openSection('Wallet');
  // Click like a screen reader.
  await button(amaka, 'Call with Bisi').dispatchEvent('click');
  await button(amaka, 'End call').waitFor(PATIENCE);

  await bisi.page.evaluate(() => window.inCalls.loseMicrophone());
  await bisi.page.getByText(/^Microphone: Fake Audio Input/).waitFor(PATIENCE);
  // The lost track is no longer live, so the one open device is the microphone that replaced it. A
  // count of 2 would mean that something else was left open.
  expect(await openDevices(bisi)).toBe(1);

  // Turning calls off at Bisi's side has to end the running call for both, and release the devices
  // of both.
  await bisi.page.evaluate(() => window.inCalls.switchCalls(false));
  await button(amaka, 'End call').waitFor({ state: 'detached' });
  for (const caller of [amaka, bisi]) expect(await openDevices(caller)).toBe(0);
  expect([await log(amaka), await log(bisi)]).toEqual([['started-call'], ['answered-a-call']]);
  // The following tests call Bisi again, so calls have to be allowed again.
  await bisi.page.evaluate(() => window.inCalls.switchCalls(true));
}, 120_000);

test('records a declined call as missed, and then both people can call again', async () => {
  // Bisi has the camera dialog open when the call comes in, so Decline has to be reachable in
  // spite of it.
  await button(bisi, 'Photo or video').click(PATIENCE);
  await bisi.page.getByRole('dialog', { name: 'Camera' }).waitFor(PATIENCE);
  await button(amaka, 'Voice call').click(PATIENCE);
  // The speaker chosen in the last call is used again, although it was unplugged and turned off since.
  await button(amaka, 'Speaker device').click(PATIENCE);
  await amaka.page.locator('[aria-current=true]', { hasText: 'Fake Audio Output 2' }).waitFor();
  await amaka.press('Escape');
  await button(bisi, 'Decline').click(PATIENCE);
  await bisi.page.keyboard.press('Escape');
  await button(amaka, 'End call').waitFor({ state: 'detached', ...PATIENCE });
  await expect.poll(() => log(bisi), PATIENCE).toEqual(['missed-call', 'answered-a-call']);
  await bisi.page.getByRole('button', { name: 'Calls' }).click();
  const rows = button(bisi, 'Call Amaka back');
  // One row for the missed call and one for the answered call of the first test.
  await expect.poll(() => rows.count()).toBe(2);
  // Click on the caller's picture: like the rest of the row, it has to start a call.
  await rows.first().dblclick({ position: { x: 60, y: 30 } });
  await button(amaka, 'Decline').click(PATIENCE);
  // The second click of the double click comes when a call has already been started. It must not
  // bring up this notice.
  expect(await bisi.page.getByText('You cannot start a new call').count()).toBe(0);
  await expect.poll(() => button(bisi, 'Call').first().isEnabled(), PATIENCE).toBe(true);
}, 120_000);

test('passes no data of the caller to the WebRTC connection before the user accepts the call', async () => {
  const caller = await amaka.page.evaluate(() => window.inbox.ourId());
  const ring = () => bisi.page.evaluate(id => window.inCalls.ringWithHostileOffer(id), caller);
  // By now the window has received the offer, a candidate and a further description. The count was
  // reset just before, so 0 means that all of them are being held back.
  expect(await ring()).toBe(0);
  await button(bisi, 'Accept').press('Enter', PATIENCE);
  // Shows that the counter works, and that the data held back is passed on after accepting.
  await expect
    .poll(() => bisi.page.evaluate(() => window.inCalls.countRemoteData()))
    .toBeGreaterThan(0);
  // The offer was made inside Bisi's own window, so there is no caller who would hang up.
  await bisi.page.getByText('End', { exact: true }).click(PATIENCE);
  await button(bisi, 'End call').waitFor({ state: 'detached' });
}, 120_000);

test('opens the microphone only while the user wants to be heard', async () => {
  // Each listing of devices now takes at least a second, so Amaka can press Mute while the call is
  // still being set up. This lasts until her window is loaded anew.
  await amaka.page.evaluate(() => window.inCalls.listDevicesSlowly());
  const conversationId = await amaka.readId();
  await bisi.openDialog({ name: 'nickNameModal', options: { conversationId } });
  await button(amaka, 'Voice call').click(PATIENCE);
  await button(amaka, 'Mute').click(PATIENCE);
  await button(bisi, 'Accept').press('Enter', PATIENCE);
  await expect.poll(async () => (await received(amaka)).sounds, PATIENCE).toBeGreaterThan(0);
  // Amaka muted herself before Bisi accepted. She hears Bisi, yet her own microphone must not be
  // open.
  expect(await openDevices(amaka)).toBe(0);

  // The dialog covers the call, so it has to show these buttons.
  await bisi.page.getByRole('dialog').getByRole('button', { name: 'Mute' }).click();
  // Muting has to close the microphone, not merely send silence.
  await expect.poll(() => openDevices(bisi)).toBe(0);
  await bisi.press('Escape');

  await button(amaka, 'Unmute').click();
  // Amaka was muted from the start, so any sound that Bisi has received comes from after Unmute.
  await expect.poll(async () => (await received(bisi)).sounds, PATIENCE).toBeGreaterThan(0);
  await amaka.page.evaluate(() => window.inCalls.closeWindow());
  await button(bisi, 'End call').waitFor({ state: 'detached', ...PATIENCE });
  expect(await openDevices(amaka)).toBe(0);
}, 120_000);

test('removes a missed call if another of our devices reports later that it has accepted the call', async () => {
  const before = await log(bisi);
  await button(amaka, 'Voice call').click(PATIENCE);
  await button(bisi, 'Accept').waitFor(PATIENCE);
  // The id has to be read while the call rings, because it is taken from the current call.
  const id = await bisi.page.evaluate(() => window.inCalls.currentId());
  await button(amaka, 'End call').click(PATIENCE);
  // Amaka hung up before an answer, so a missed call is added in front. Comparing with the earlier
  // log keeps this independent of how many calls came before.
  await expect.poll(() => log(bisi), PATIENCE).toEqual(['missed-call', ...before]);
  await bisi.page.evaluate(id => window.inCalls.hearOfOtherDevice(id), id);
  await expect.poll(() => log(bisi), PATIENCE).toEqual(before);
}, 120_000);

test('if the application crashes while a call rings, the call rings again after the restart, and is recorded only once', async () => {
  const before = await log(bisi);
  await button(amaka, 'Voice call').click(PATIENCE);
  await button(bisi, 'Accept').waitFor(PATIENCE);
  // SIGKILL cannot be handled, so the application gets no chance to store or tidy up anything.
  bisi.application.process.kill('SIGKILL');
  await bisi.restart();
  await button(bisi, 'Accept').waitFor(PATIENCE);
  await button(amaka, 'End call').click(PATIENCE);
  await button(bisi, 'Accept').waitFor({ state: 'detached', ...PATIENCE });
  // The call rang twice but may add only one entry.
  await expect.poll(() => log(bisi), PATIENCE).toEqual(['missed-call', ...before]);
}, 120_000);

test('calls the owner of the dialled Zeltoline', async () => {
  for (const { page } of [amaka, bisi]) await page.getByRole('button', { name: 'Calls' }).click();
  const line = await bisi.page.getByText('My line').locator('b').innerText();

  const { keyboard } = amaka.page;
  await keyboard.press('Control+2');
  // 12 begins with neither 09 nor 28, so the hint appears. Deleting both digits has to bring back
  // the first prompt.
  await keyboard.type('12');
  await amaka.page.getByText('Zeltolines start with 09 or 28').waitFor(PATIENCE);
  await keyboard.press('Backspace');
  await keyboard.press('Backspace');
  await amaka.page.getByText('Enter a Zeltoline').waitFor(PATIENCE);
  // Enter must call the number, although another control had the focus before typing it.
  await amaka.page.getByRole('tab', { name: 'Missed Calls' }).focus();
  // Type one digit too many, which must be ignored.
  await keyboard.type(`${line.replaceAll(' ', '')}5`);
  await amaka.page.getByText('Calls go through Zelto App').waitFor(PATIENCE);
  // The exact match with Bisi's line, spaces included, proves that the extra 5 was dropped.
  await amaka.page.getByText(line, { exact: true }).waitFor();

  const { length } = await log(amaka);
  const call = button(amaka, 'Call').last();
  await keyboard.press('Enter');
  await button(bisi, 'Decline').press('Enter', PATIENCE);
  await expect.poll(() => call.isEnabled(), PATIENCE).toBe(true);
  // Exactly one more entry: Enter must not have started a second call.
  await expect.poll(async () => (await log(amaka)).length, PATIENCE).toBe(length + 1);
}, 120_000);

test('reloading the window ends the call, stores what was just sent, and keeps the drafts', async () => {
  await amaka.openSection('Chat');
  await button(amaka, 'Voice call').click(PATIENCE);
  await button(bisi, 'Accept').waitFor(PATIENCE);
  await amaka.page.evaluate(() => window.inbox.slowDiskDown());
  await amaka.findDraft().click();
  await amaka.page.keyboard.type('Call me back');
  await amaka.press('Enter');
  // This text is not sent, so after the reload it has to be in the draft, while the sentence
  // before it has to be a message.
  await amaka.page.keyboard.type('And bring');
  await amaka.press('F5');
  await button(bisi, 'Accept').waitFor({ state: 'detached', timeout: 20_000 });
  await amaka.openChat('Bisi');
  await amaka.findMessage('Call me back').waitFor();
  expect(await amaka.findDraft().textContent()).toBe('And bring');
  await bisi.openSection('Chat');
  await bisi.findChat('Amaka').getByText('Call me back').waitFor(PATIENCE);
}, 120_000);

test('stops ringing when the caller quits the application', async () => {
  await amaka.page.getByRole('button', { name: 'Chat', exact: true }).click();
  await button(amaka, 'Voice call').click(PATIENCE);
  await button(bisi, 'Accept').waitFor(PATIENCE);
  await amaka.application.end();
  // Amaka's application is gone from here on, so a later test can use only Bisi's window.
  await button(bisi, 'Accept').waitFor({ state: 'detached', timeout: 20_000 });
}, 120_000);

test('shows the last call of a chat in the new language after the language was changed', async () => {
  await bisi.openSection('Chat');
  // Relies on the test before: the call that Amaka broke off by quitting is the latest event in
  // this chat.
  await bisi.findChat('Amaka').getByText('Missed call from Amaka').waitFor(PATIENCE);
  await bisi.restart(undefined, { LANGUAGE: 'fr' });
  await bisi.findChat('Amaka').getByText('Appel manqué de Amaka').waitFor(PATIENCE);
}, 120_000);
