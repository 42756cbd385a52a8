/** All ways to open or start a chat. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { makeTestAccount } from '../ts/data/testing/test_account';
import { type Device, endDevices, startDevice } from '../ts/mains/testing/start_device';
import { seal } from '../ts/messaging/testing/connect_messenger';
import { hostileMessages } from '../ts/messaging/testing/hostile_messages';
import { DURATION } from '../ts/util/constants';
import { fromUInt8ArrayToBase64 } from '../ts/util/string';
import { type Inbox, startInbox } from './inbox';
import { startNotifications } from './notifications';

/** The numbers of two test accounts that send us messages. */
const HOSTILE = 10;
const STRANGER = 11;

vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

let desktop: Awaited<ReturnType<typeof startNotifications>>;
let network: Network;
let bisi: Device;
let idOfBisi: string;
let inbox: Inbox;

beforeAll(async () => {
  desktop = await startNotifications();
  network = await startNetwork();
  [inbox, bisi] = await Promise.all([
    startInbox({ config: { deployment: network.deployment } }),
    startDevice(network, 1),
  ]);
  idOfBisi = await bisi.do('getAccountId');
  await inbox.page.evaluate(id => window.inbox.addFriend('Bisi', id), idOfBisi);
  await inbox.page.evaluate(() => window.inbox.addFriend('Chidi'));
});
afterEach(async () => {
  network.faults.clear();
  await inbox.page.context().setOffline(false);
});
afterAll(async () => {
  await inbox?.stop();
  if (bisi) await endDevices([bisi]);
  await network?.stop();
  await desktop?.stop();
});

const button = (name: string) => inbox.page.getByRole('button', { name, exact: true });
const field = (placeholder: string) => inbox.page.getByPlaceholder(placeholder);
const openChat = (name: string) =>
  inbox.page.getByTestId('header-conversation-name').filter({ hasText: name }).waitFor();

const getSwarmStore = () => network.nodes[0].context.messages;

const countStored = (id: string) => [...getSwarmStore().listAfter(id, 0, '')].length;

/** Stores messages from this test account in our swarm. */
async function receive(author: number, contents: Parameters<typeof seal>[2]): Promise<void> {
  const us = await inbox.page.evaluate(() => window.inbox.ourId());
  const storedAt = Date.now();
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
  await page.getByText('Chidi').click();
  await openChat('Chidi');
  await button('Settings').click();
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await bisi.do('write', await page.evaluate(() => window.inbox.ourId()), 'psst');
  await expect.poll(() => desktop.titles, { timeout: 60_000 }).toEqual(['Bisi']);
  desktop.clickLast();
  await openChat('Bisi');
});

test('an account id in capitals opens the existing chat', async () => {
  const { page } = inbox;
  await page.keyboard.press('Control+w');
  await page.keyboard.press('Control+n');
  await button('New Message').click();
  await field('Enter a Zeltoline').fill('03nobody');
  await button('Next').click();
  await page.getByText("We couldn't find this Zeltoline").waitFor();
  await field('Enter a Zeltoline').fill(` ${idOfBisi.toUpperCase()} `);
  await page.keyboard.press('Enter');
  await openChat('Bisi');
  expect(await page.getByTestId('chat-list').getByText('Bisi').count()).toBe(1);
});

test('opens no chat if the user leaves the page before the look-up ends', async () => {
  const { page } = inbox;
  const delay = { on: 'POST /evm', delayMs: 1500 };
  network.faults.add(delay);
  await page.keyboard.press('Control+Shift+m');
  await field('Enter a Zeltoline').fill('09 123 456 789');
  await page.keyboard.press('Enter');
  await page.getByTestId('loading-spinner').waitFor();
  await button('Back').click();
  await page.getByText('Chidi').first().click();
  await openChat('Chidi');
  network.faults.clear();
  await page.keyboard.press('Control+Shift+m');
  // After too many requests the chain does not answer, which does not mean that nobody owns the Zeltoline.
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

test('opens a new group and a joined community', async () => {
  const { page } = inbox;
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+Shift+g');
  await field('Enter a group name').fill('Sunday lunch');
  await field('Search Contacts').fill('bis');
  await expect.poll(() => page.getByTestId('select-contact').count()).toBe(1);
  await page.getByText('Bisi').click();
  await page.getByTestId('create-group-button').click();
  await openChat('Sunday lunch');

  const { url, key } = network.communities;
  await page.keyboard.press('Control+Shift+c');
  await field('Enter Community URL').fill(`${url}/lounge?public_key=${key}`);
  network.faults.add({ on: 'POST /batch', delayMs: 1500 });
  await page.keyboard.press('Enter');
  await openChat('lounge');
  // The room's messages arrive while the user is already typing elsewhere.
  await page.keyboard.press('Control+Shift+m');
  expect(await page.getByTestId('message-input-text-area').count()).toBe(0);
  await page.getByTestId('message-input-text-area').waitFor();
  await page.keyboard.type('09');
  expect(await field('Enter a Zeltoline').inputValue()).toBe('09');
});

test('shows an error if an action fails without a network, and carries it out at the next try', async () => {
  const { page } = inbox;
  const note = () => page.locator('[id^=msg-]', { hasText: 'a slip' });
  const line = 'Zeltoline 09 123 456 789';
  const cases: Array<{
    prepare: () => Promise<unknown>;
    start: () => Promise<unknown>;
    failure: string;
    finish: () => Promise<unknown>;
  }> = [
    {
      async prepare() {
        await page.keyboard.press('Control+Shift+m');
        await field('Enter a Zeltoline').fill('09 123 456 789');
      },
      start: () => field('Enter a Zeltoline').press('Enter'),
      failure: `Couldn't look up ${line}`,
      finish: () => page.getByText(`${line} doesn't exist`).waitFor(),
    },
    {
      async prepare() {
        await page.keyboard.press('Escape');
        await page.keyboard.press('Control+Shift+g');
        await field('Enter a group name').fill('Friday dinner');
        await field('Search Contacts').fill('bis');
        await expect.poll(() => page.getByTestId('select-contact').count()).toBe(1);
        await page.getByText('Bisi').click();
      },
      start: () => page.getByTestId('create-group-button').click(),
      failure: 'Failed to create group',
      finish: () => openChat('Friday dinner'),
    },
    {
      async prepare() {
        await page.getByTestId('chat-list').getByText('Bisi', { exact: true }).click();
        await openChat('Bisi');
        await page.getByTestId('message-input-text-area').fill('a slip');
        await page.keyboard.press('Enter');
        await page.getByRole('article', { name: /^You: a slip, .*sent$/ }).waitFor();
      },
      async start() {
        await note().click({ button: 'right' });
        await page.getByRole('menuitem', { name: 'Delete' }).click();
        await page.getByText('Delete for everyone').click();
        await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
      },
      failure: 'Failed to delete message',
      finish: () => note().waitFor({ state: 'detached' }),
    },
    {
      async prepare() {
        await page.keyboard.press('Control+Shift+c');
        const { url, key } = network.communities;
        await field('Enter Community URL').fill(`${url}/kitchen?public_key=${key}`);
      },
      start: () => button('Join').click(),
      failure: 'Failed to join community',
      finish: () => openChat('Kitchen'),
    },
    {
      async prepare() {
        const conversationId = await page.evaluate(() => window.inbox.ourId());
        const name = 'editProfilePictureModal';
        const dialog = { name, options: { conversationId } } as const;
        await page.evaluate(what => window.inbox.openDialog(what), dialog);
        // in tests, this click adds a picture without opening the file dialog
        await page.getByTestId('image-upload-section').click();
      },
      start: () => page.getByRole('dialog').getByRole('button', { name: 'Save' }).click(),
      failure: 'Failed to update profile',
      finish: () => page.getByRole('dialog').waitFor({ state: 'detached' }),
    },
  ];
  for (const { prepare, start, failure, finish } of cases) {
    await prepare();
    const restore = network.faults.add({ refuse: true });
    await start();
    await page.getByText(failure).first().waitFor();
    restore();
    await start();
    await finish();
  }
});

test('finishes actions that were started without a network as soon as it is back', async () => {
  const { page } = inbox;
  const stranger = await makeTestAccount(STRANGER);
  await receive(STRANGER, [{ dataMessage: { body: 'may I?' } }]);
  const chats = page.getByTestId('chat-list');
  const dialog = () => page.getByRole('dialog').last();
  const isSent = (text: string) =>
    page.getByRole('article', { name: new RegExp(`^You: ${text}, .*sent$`) }).waitFor();
  const write = async (text: string) => {
    await page.getByTestId('message-input-text-area').fill(text);
    await page.keyboard.press('Enter');
    await page.getByRole('article', { name: new RegExp(`^You: ${text}, .*sending$`) }).waitFor();
  };
  const changeGroup = async (entry: string) => {
    await chats.getByText('Sunday lunch').click();
    await page.getByTestId('header-conversation-name').click();
    await dialog().getByText(entry).click();
  };
  const isGroupUpToDate = () =>
    chats.getByRole('button', { name: 'Sunday lunch' }).locator('[data-status=sent]').waitFor();
  const cases = [
    {
      async start() {
        await page.getByTestId('message-request-banner').click();
        await page.getByText('may I?').click();
        await button('Accept').click();
        await page.getByText('You have accepted the message request').last().waitFor();
        await button('Back').click();
      },
      isDone: () => expect.poll(() => countStored(stranger.accountId)).toBe(1),
    },
    {
      async start() {
        await changeGroup('Invite Contacts');
        await dialog().getByText('Chidi').click();
        await dialog().getByRole('button', { name: 'Invite', exact: true }).click();
        await dialog().getByText('Invite not sent').waitFor();
        await dialog().getByText('Cancel').click();
        await button('Close').click();
      },
      isDone: isGroupUpToDate,
    },
    {
      async start() {
        await changeGroup('Disappearing Messages');
        await dialog().getByText('1 day').click();
        await dialog().getByRole('button', { name: 'Set', exact: true }).click();
        await dialog().getByText('Disappear After Send').waitFor();
        await button('Close').click();
      },
      isDone: isGroupUpToDate,
    },
    {
      async start() {
        await chats.getByText('Bisi', { exact: true }).click();
        await openChat('Bisi');
        await write('from the train');
      },
      isDone: () => isSent('from the train'),
    },
    {
      async start() {
        const file = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('the plan') };
        await page.locator('input[type=file]').setInputFiles(file);
        await write('our plan');
      },
      isDone: () => isSent('our plan'),
    },
  ];
  await button('Chat').click();
  await page.getByTestId('message-request-banner').waitFor();
  await page.context().setOffline(true);
  network.faults.add({ refuse: true });
  for (const { start } of cases) await start();
  network.faults.clear();
  await page.context().setOffline(false);
  for (const { isDone } of cases) await isDone();
});

test('hostile messages leave the window usable', async () => {
  const { page } = inbox;
  const { accountId } = await makeTestAccount(HOSTILE);
  await page.evaluate(id => window.inbox.addFriend('Eve', id), accountId);
  await receive(HOSTILE, hostileMessages);
  await page.getByRole('button', { name: 'gpj.gpj' }).click();
  const messages = page.locator('[id^=msg-]');
  await messages.getByText('invisible name').waitFor();
  const countTooWide = (elements: Element[]) =>
    elements.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1).length;
  expect(await messages.evaluateAll(countTooWide)).toBe(0);
  await page.getByRole('main').getByText('gpj.gpj').first().click();
  await page.getByText('Copy Account ID').waitFor();
  await page.keyboard.press('Escape');
});

test('lists message requests separately and clears them all at once', async () => {
  const { page } = inbox;
  const stranger = await startDevice(network, 2);
  const us = await page.evaluate(() => window.inbox.ourId());
  await stranger.do('write', us, `@${us} do you know me?`);
  await page.getByTestId('message-request-banner').click();
  await page.getByTitle('Open to latest mention').click();
  await page.locator('[id^=msg-]', { hasText: 'do you know me?' }).waitFor();
  await button('Clear All').click();
  await button('Clear').click();
  await page.getByText('No pending message requests').waitFor();
  await page.locator('[id^=msg-]').waitFor({ state: 'detached' });
  await button('Back').click();
  await endDevices([stranger]);
});

test('shows either the list or the chat in a small window, and marks only visible messages as read', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.setZoomFactor(1.5));
  const row = page.getByTestId('chat-list').getByText('Bisi', { exact: true });
  await row.click();
  await openChat('Bisi');
  expect(await row.isVisible()).toBe(false);
  await button('Back').click();
  await row.waitFor();
  await bisi.do('write', await page.evaluate(() => window.inbox.ourId()), 'still there?');
  await button('Bisi, 1 unread').click();
  await openChat('Bisi');
  await page.locator('[id^=msg-]', { hasText: 'still there?' }).waitFor();
  // The shortcut for the search shows the list.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('Bisi');
  await expect.poll(() => page.getByTestId('search-input').inputValue()).toBe('Bisi');
  await page.keyboard.press('Escape');
  await button('Forward').click();
  await page.keyboard.press('Control+n');
  await button('New Message').waitFor();
});
