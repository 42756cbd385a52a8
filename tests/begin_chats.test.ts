/** All ways to open or start a chat. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { Fault } from '../devnet/faults';
import { type Network, startNetwork } from '../devnet/network';
import { makeTestAccount } from '../ts/data/testing/test_account';
import { type Device, endDevices, startDevice } from '../ts/mains/testing/start_device';
import { seal } from '../ts/messaging/testing/connect_messenger';
import { hostileMessages } from '../ts/messaging/testing/hostile_messages';
import { DURATION } from '../ts/util/constants';
import { fromUInt8ArrayToBase64 } from '../ts/util/string';
import { type Inbox, startInbox } from './inbox';
import { startNotifications } from './notifications';

/** The test account that sends us hostile messages. Its keys are computed from this number. */
const HOSTILE = 10;

// The hooks start a network, a device and a whole application, and single waits in the tests may
// take up to 60 s.
vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

/**
 * Assigned once in beforeAll and shared by all tests. The tests also share one window, so each
 * begins with the chats, drafts and section that the one before it left, and their order matters.
 */
let desktop: Awaited<ReturnType<typeof startNotifications>>;
let network: Network;
let bisi: Device;
let idOfBisi: string;
let inbox: Inbox;

// The network has to run first, because the application gets its deployment as configuration and
// the device connects to it. These two don't depend on each other and start side by side.
beforeAll(async () => {
  desktop = await startNotifications();
  network = await startNetwork();
  [inbox, bisi] = await Promise.all([
    startInbox({ config: { deployment: network.deployment } }),
    startDevice(network, 1),
  ]);
  idOfBisi = await bisi.do('getAccountId');
  // Bisi gets the account id of the running device and can therefore write to us. Chidi is added
  // without an id and serves as the other chat, in which nothing may appear by mistake.
  await inbox.page.evaluate(id => window.inbox.addFriend('Bisi', id), idOfBisi);
  await inbox.page.evaluate(() => window.inbox.addFriend('Chidi'));
});
// A fault that is still held or unused after a failed test would otherwise disturb the requests of
// the next one.
afterEach(() => network.faults.clear());
// The question marks matter if beforeAll failed halfway and some of these were never assigned. The
// application and the device end before the network that they use.
afterAll(async () => {
  await inbox?.stop();
  if (bisi) await endDevices([bisi]);
  await network?.stop();
  await desktop?.stop();
});

/**
 * The exact match keeps "Clear" apart from "Clear All". The locator is built at each call, because
 * inbox is only assigned in beforeAll.
 */
const button = (name: string) => inbox.page.getByRole('button', { name, exact: true });
const field = (placeholder: string) => inbox.page.getByPlaceholder(placeholder);
/**
 * Only waits until the header shows this name and clicks nothing, in contrast to inbox.openChat,
 * which the tests use to switch chats.
 */
const openChat = (name: string) =>
  inbox.page.getByTestId('header-conversation-name').filter({ hasText: name }).waitFor();

const getSwarmStore = () => network.nodes[0].context.messages;

/** Stores messages from this test account in our swarm. */
async function receive(author: number, contents: Parameters<typeof seal>[2]): Promise<void> {
  const us = await inbox.page.evaluate(() => window.inbox.ourId());
  const storedAt = Date.now();
  // Puts the sealed messages straight into the store of a node, so no device has to be willing to
  // send such contents. They all share one storage time.
  for (const data of await seal(author, us, contents)) {
    getSwarmStore().add(us, {
      namespace: 0,
      data: fromUInt8ArrayToBase64(data),
      storedAt,
      expiresAt: storedAt + DURATION.DAYS,
    });
  }
}

test('a click on a notification opens its chat from any section', async () => {
  const { page } = inbox;
  // Opens another chat first, so that Bisi's header can only appear through the click on the
  // notification.
  await page.getByText('Chidi').click();
  await openChat('Chidi');
  await button('Settings').click();
  // The window doesn't really lose the focus here; the page just receives the event that it would
  // get then.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await bisi.do('write', await page.evaluate(() => window.inbox.ourId()), 'psst');
  // Compares the whole list, so a second notification for the same message would fail too.
  await expect.poll(() => desktop.titles, { timeout: 60_000 }).toEqual(['Bisi']);
  desktop.clickLast();
  await openChat('Bisi');
});

test('an account id in capitals opens the existing chat', async () => {
  const { page } = inbox;
  // Closes the chat left open by the previous test. Otherwise the wait for Bisi's header would
  // succeed at once and prove nothing.
  await page.keyboard.press('Control+w');
  await page.keyboard.press('Control+n');
  await button('New Message').click();
  await field('Enter a Zeltoline').fill('03nobody');
  await button('Next').click();
  await page.getByText("We couldn't find this Zeltoline").waitFor();
  // The blanks around the id and the capitals must both be ignored, or the id would not match the
  // one stored for Bisi.
  await field('Enter a Zeltoline').fill(` ${idOfBisi.toUpperCase()} `);
  await page.keyboard.press('Enter');
  await openChat('Bisi');
  // A second entry would mean that the capitals were taken for another account.
  expect(await page.getByTestId('chat-list').getByText('Bisi').count()).toBe(1);
});

test('if the user goes back while the owner of a Zeltoline is being looked up, does not open a chat with the owner', async () => {
  const { page } = inbox;
  // Holds back the answer until the returned function is called, which lets the test act in the
  // middle of the lookup.
  const answer = network.faults.hold({ on: 'POST /evm' });
  await page.keyboard.press('Control+Shift+m');
  await field('Enter a Zeltoline').fill('09 123 456 789');
  await page.keyboard.press('Enter');
  // The spinner shows that the lookup is under way, so that Back really interrupts it.
  await page.getByTestId('loading-spinner').waitFor();
  await button('Back').click();
  await page.getByText('Chidi').first().click();
  await openChat('Chidi');
  // The answer arrives only after the user has moved on to another chat.
  answer();
  await page.keyboard.press('Control+Shift+m');
  // After too many requests the blockchain refuses to answer. That does not mean that nobody owns the
  // Zeltoline.
  network.faults.add({ on: 'POST /evm', status: 429, body: {}, times: 1 });
  await field('Enter a Zeltoline').fill('09 123 456 789');
  await page.keyboard.press('Enter');
  await page.getByText("Couldn't look up Zeltoline 09 123 456 789").waitFor();
  // A number that was copied from another application may contain invisible characters.
  await field('Enter a Zeltoline').fill('\u2066(09)\u00a0123\u2011456\u00a0789\u2069');
  await page.keyboard.press('Enter');
  await page.getByText("Zeltoline 09 123 456 789 doesn't exist").waitFor();
  await openChat('Chidi');
});

test('opens a group after creating it, and a community after joining it', async () => {
  const { page } = inbox;
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+Shift+g');
  // A name must not consist of blanks only.
  await field('Enter a group name').fill('  ');
  // Matches Bisi by the start of the name in lower case, and must hide Chidi.
  await field('Search Contacts').fill('bis');
  await expect.poll(() => page.getByTestId('select-contact').count()).toBe(1);
  await page.getByText('Bisi').click();
  // Does the same as the button, instead of taking Bisi back.
  await page.keyboard.press('Enter');
  await page.getByText('Please enter a group name').waitFor();
  await field('Enter a group name').fill('Sunday lunch');
  await page.getByTestId('create-group-button').click();
  await openChat('Sunday lunch');

  const { url, key } = network.communities;
  await page.keyboard.press('Control+Shift+c');
  await field('Enter Community URL').fill(`${url}/lounge?public_key=${key}`);
  // Must be set before Enter, or the messages could arrive before the test has moved the focus.
  const sendMessages = network.faults.hold({ on: 'POST /batch' });
  await page.keyboard.press('Enter');
  await openChat('lounge');
  // The room's messages arrive only now. They must not take the focus from the field in which the user types.
  await page.keyboard.press('Control+Shift+m');
  // Confirms that the messages are still held back: the chat has no text field yet that could take
  // the focus.
  expect(await page.getByTestId('message-input-text-area').count()).toBe(0);
  sendMessages();
  await page.getByTestId('message-input-text-area').waitFor();
  // Types into whatever has the focus. Using fill would focus the field itself and hide a stolen
  // focus.
  await page.keyboard.type('09');
  expect(await field('Enter a Zeltoline').inputValue()).toBe('09');
  await button('Back').click();
  await button('New Message').waitFor();
  await button('Back').click();
});

const LINE = '09123456780';
/**
 * A function, as are the faults below, because the table is built when the file loads, before
 * beforeAll assigns the network.
 */
const community = () => network.communities;
/** How to start a chat, which requests this needs, and the name of the new chat. */
const STARTS: [kind: string, fault: () => Fault, start: () => Promise<void>, name: string][] = [
  [
    'a person',
    () => ({ on: 'POST /evm' }),
    async () => {
      // Each start only fills in the form. The test presses Enter itself, after it has arranged to
      // hold the request.
      await inbox.press('Control+Shift+m');
      await field('Enter a Zeltoline').fill(LINE);
    },
    'Bisi',
  ],
  [
    'a group',
    () => ({ on: 'storage' }),
    async () => {
      await inbox.press('Control+Shift+g');
      await inbox.page.getByText('Bisi').click();
      await field('Enter a group name').fill('Birthday');
    },
    'Birthday',
  ],
  [
    'a community',
    () => ({ at: new URL(community().url).hostname }),
    async () => {
      await inbox.press('Control+Shift+c');
      const { url, key } = community();
      await field('Enter Community URL').fill(`${url}/kitchen?public_key=${key}`);
    },
    'kitchen',
  ],
];

test.each(STARTS)(
  'what the user types while %s is being found or created becomes the draft of the new chat',
  async (_, fault, start, name) => {
    // Makes Bisi the owner of the number, so that the lookup in the first case leads to that
    // existing contact.
    network.accountService.chain.bindLine(LINE, idOfBisi, `0x${'1'.repeat(40)}`);
    const { page } = inbox;
    await inbox.openChat('Chidi');
    await start();
    // Set after the form is filled in and before Enter, so that it catches the requests of the
    // start itself.
    const answer = network.faults.hold(fault());
    await inbox.press('Enter');
    await page.getByTestId('loading-spinner').first().waitFor();
    // The first part is typed while the request is held. The second follows the release at 20 ms
    // per key, about 200 ms for its 10 characters, so the chat may open between two letters. The
    // draft must still contain the whole sentence, with nothing lost or doubled.
    await page.keyboard.type('Chidi must not');
    answer();
    await page.keyboard.type(' know this', { delay: 20 });
    await openChat(name);
    await expect.poll(() => inbox.findDraft().innerText()).toBe('Chidi must not know this');
    // Empties the draft, because a later test compares the whole draft of Bisi's chat.
    await inbox.findDraft().fill('');
    // Chidi's chat was open when the typing began, so misdirected letters would show up here.
    await inbox.openChat('Chidi');
    expect(await inbox.findDraft().innerText()).toBe('');
  },
);

test('adds what the user types to the draft if the chat that they start is already open', async () => {
  await inbox.openChat('Bisi');
  await inbox.press('Control+Shift+m');
  await field('Enter a Zeltoline').fill(idOfBisi);
  // Runs inside the page, because keys sent from the test process would each need a round trip,
  // and the chat could open between two of them. A browser inserts no text for events made by a
  // script, so these letters reach the draft only if the application collects them.
  const typed = await inbox.page.evaluate(async () => {
    const press = (key: string) => {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      document.activeElement!.dispatchEvent(event);
    };
    press('Enter');
    let text = '';
    // Stops as soon as an editable element has the focus, or after 500 letters if that never
    // happens. The letters repeat in a fixed order, 12 of them being "abcdefghijab", so a missing
    // or swapped one is noticed. The timeout gives the application a turn after each letter.
    while (text.length < 500 && !(document.activeElement as HTMLElement).isContentEditable) {
      const letter = 'abcdefghij'[text.length % 10];
      text += letter;
      press(letter);
      await new Promise(resolve => setTimeout(resolve));
    }
    return text;
  });
  await expect.poll(() => inbox.findDraft().innerText()).toBe(typed);
  await inbox.findDraft().fill('');
});

test('a group that is ready while the user writes in another chat does not open automatically, but a notice offers to open it', async () => {
  const { page } = inbox;
  await inbox.openChat('Chidi');
  const [, fault, start, name] = STARTS[1];
  await start();
  const answer = network.faults.hold(fault());
  await inbox.press('Enter');
  // Leaves the form while the group is still being created, and returns to Chidi's chat.
  await button('Back').click();
  await button('Back').click();
  await inbox.findDraft().click();
  // The user is in the middle of a message when the group becomes ready, and finishes it
  // afterwards. Both parts must end up in Chidi's draft.
  await page.keyboard.type('My PIN');
  answer();
  const offer = page.getByTestId('vessa-toast').filter({ hasText: name });
  // A notice stays open while the pointer is over it.
  await offer.hover();
  await page.keyboard.type(' is 4711');
  expect(await inbox.findDraft().innerText()).toBe('My PIN is 4711');
  // Enter must send the message here, and not activate the notice that is already visible.
  await inbox.press('Enter');
  await inbox.findMessage('My PIN is 4711').waitFor();
  // The notice never takes the focus, but Tab gets there.
  const isFocused = () => offer.evaluate(element => element === document.activeElement);
  // Waits for the notice itself to have the focus, not an element inside it. Only the test's
  // timeout limits the loop.
  while (!(await isFocused())) await inbox.press('Tab');
  await inbox.press('Enter');
  await openChat(name);
});

test('hostile messages leave the window usable', async () => {
  const { page } = inbox;
  // The id comes from the same number with which receive seals the messages, so they arrive from a
  // contact that we already have.
  const { accountId } = await makeTestAccount(HOSTILE);
  await page.evaluate(id => window.inbox.addFriend('Eve', id), accountId);
  await receive(HOSTILE, hostileMessages);
  await page.getByRole('button', { name: 'gpj.gpj' }).click();
  const messages = page.locator('[id^=msg-]');
  // The widths may be measured only once the messages are displayed; with none on the page, the
  // count would be 0 as well.
  await messages.getByText('invisible name').waitFor();
  // Both widths are rounded to whole pixels, so a difference of one is tolerated: at a clientWidth
  // of 300, a scrollWidth of 301 passes and 302 counts as too wide.
  const countTooWide = (elements: Element[]) =>
    elements.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1).length;
  expect(await messages.evaluateAll(countTooWide)).toBe(0);
  await page.getByRole('main').getByText('gpj.gpj').first().click();
  await page.getByText('Copy Account ID').waitFor();
  await page.keyboard.press('Escape');
});

test('lists message requests separately, also during a search in the chats, clears them all at once, and accepts one by keyboard', async () => {
  const { page } = inbox;
  const stranger = await startDevice(network, 2);
  const us = await page.evaluate(() => window.inbox.ourId());
  // The text mentions our own id, which gives the request the button for the latest mention.
  await stranger.do('write', us, `@${us} do you know me?`);
  await page.getByTestId('message-request-banner').waitFor();
  // The search text stays in place while the requests are listed. It doesn't match the stranger,
  // whose request must appear nevertheless.
  await page.getByTestId('search-input').fill('Chidi');
  await button('Your profile').click();
  await button('Message Requests').click();
  const mention = page.getByTitle('Open to latest mention');
  expect(await inbox.openMenu(mention)).toContain('Accept');
  await page.keyboard.press('Escape');
  await mention.click();
  await page.locator('[id^=msg-]', { hasText: 'do you know me?' }).waitFor();
  await button('Clear All').click();
  // Confirms the question that follows "Clear All".
  await button('Clear').click();
  await page.getByText('No pending message requests').waitFor();
  // The cleared request was open, so its messages must disappear from the chat area too.
  await page.locator('[id^=msg-]').waitFor({ state: 'detached' });
  await button('Back').click();
  await page.getByTestId('search-input').fill('');

  // Accepting a request with the keyboard moves the focus to the text field.
  await stranger.do('write', us, 'are you there?');
  await page.getByTestId('message-request-banner').click();
  await page.getByText('are you there?').click();
  await page.getByTestId('accept-message-request').press('Enter');
  const field = page.getByTestId('message-input-text-area');
  // Matches only while the text field has the focus, so this waits for the focus and not just for
  // the field.
  await field.and(page.locator(':focus')).waitFor();
  await page.keyboard.press('Control+w');
  await field.waitFor({ state: 'detached' });
  await button('Back').click();
  await endDevices([stranger]);
});

test('shows either the list or the chat in a small window, and marks only visible messages as read', async () => {
  const { page } = inbox;
  // Enlarging the content leaves fewer CSS pixels in the same window, which switches to the layout
  // for small windows. The factor is not set back, so a test added below would run in this layout.
  await page.evaluate(() => window.setZoomFactor(1.5));
  const row = page.getByTestId('chat-list').getByText('Bisi', { exact: true });
  await row.click();
  await openChat('Bisi');
  expect(await row.isVisible()).toBe(false);
  await button('Back').click();
  await row.waitFor();
  // Sent while only the list is visible. Although Bisi's chat was the last one open, the message
  // must count as unread, which the exact button name checks.
  await bisi.do('write', await page.evaluate(() => window.inbox.ourId()), 'still there?');
  await button('Bisi, 1 unread').click();
  await openChat('Bisi');
  await page.locator('[id^=msg-]', { hasText: 'still there?' }).waitFor();
  // In a small window, the shortcut for the search shows the list of chats.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('Bisi');
  // The typed letters arrive here only if the shortcut has also moved the focus to the search.
  await expect.poll(() => page.getByTestId('search-input').inputValue()).toBe('Bisi');
  await page.keyboard.press('Escape');
  // Returns from the list to the chat, so that the next shortcut is tried while the list is
  // hidden.
  await button('Forward').click();
  await page.keyboard.press('Control+n');
  await button('New Message').waitFor();
});
