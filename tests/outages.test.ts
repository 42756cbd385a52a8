/**
 * Starts every kind of action without a network. Once the network is back, each action has to finish. If the
 * window has shown an error, a second try has to succeed.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { type Device, endDevices, startDevice } from '../ts/mains/testing/start_device';
import { writeBrowser } from './fake_devices';
import { type Inbox, startInbox } from './inbox';
import type {} from './wallet_page';

const PASSWORD = 'correct horse';
/**
 * No account gets this line, so a lookup that reaches the network reports that it doesn't exist.
 */
const FREE_LINE = '09 123 456 789';
/**
 * `beforeAll` binds this line to Bisi's account, so that the payment case can find a recipient.
 */
const LINE_OF_BISI = '09000000001';

// The hooks need more time too, since `beforeAll` starts a network, three devices and two windows.
vi.setConfig({ testTimeout: 240_000, hookTimeout: 180_000 });

let folder: string;
/**
 * The network, the windows and the devices are shared by all tests here, which run in order and
 * build on what earlier ones left behind, such as contacts, communities and open chats.
 */
let network: Network;
let inbox: Inbox;
/** Another device of the same account. */
let laptop: Inbox;
let bisi: Device;
/** People who have sent us message requests. */
let strangers: Device[];
/**
 * The account ID of `inbox`, to which the other devices write.
 */
let us: string;

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'zelto-outages-'));
  network = await startNetwork();
  const options = {
    module: path.join(import.meta.dirname, 'wallet_page.ts'),
    config: { deployment: network.deployment },
    env: await writeBrowser(folder),
  };
  // The first of the three devices becomes `bisi`, the other two become `strangers`. They start
  // together with the window to save time.
  [inbox, bisi, ...strangers] = await Promise.all([
    startInbox(options),
    ...[1, 2, 3].map(number => startDevice(network, number)),
  ]);
  // The second test records a voice message, which needs this permission.
  await inbox.page.evaluate(() => window.setMediaPermissions(true));
  us = await inbox.readId();
  const idOfBisi = await bisi.do('getAccountId');
  await inbox.addFriend('Bisi', idOfBisi);
  await inbox.addFriend('Chidi');
  await inbox.addFriend('Dayo');
  await addMoney();
  network.accountService.chain.bindLine(LINE_OF_BISI, idOfBisi, `0x${'ee'.repeat(20)}`);
  await joinLounge();
  const words = await inbox.page.evaluate(() => window.inbox.getWords());
  // Starts last, because it needs the recovery words of the account that `inbox` has created. With
  // them it becomes a second device of that account, on which the second test checks what has been
  // synchronized.
  laptop = await startInbox({ ...options, words });
});
// Also runs after a test that failed while disconnected, so the next one starts with a network.
afterEach(reconnect);
afterAll(async () => {
  // If `beforeAll` fails halfway, some of these variables are still unset. The optional calls and
  // the filter let the rest be stopped nevertheless.
  await Promise.all([inbox?.stop(), laptop?.stop()]);
  await endDevices([bisi, ...(strangers ?? [])].filter(Boolean));
  await network?.stop();
  await rm(folder, { recursive: true });
});

async function addMoney(): Promise<void> {
  const { payments } = network.accountService;
  // Opens the payment account with the same password that `confirmPayment` types later.
  const line = await inbox.page.evaluate(word => window.openAccount('amaka', word), PASSWORD);
  const deposit = { line, id: '', fields: { amount: '5000' }, origin: '' };
  // Calls the service's handler directly instead of going through the window. The account is new,
  // so the first listed deposit is the one just requested, and marking it as paid provides the
  // money for the payment cases.
  payments.requests['POST /naira/deposits'](deposit);
  payments.payDeposit(payments.listDeposits(line)[0].reference);
}

/** Joins a community in which Bisi has written, and becomes its admin. */
async function joinLounge(): Promise<void> {
  const { communities, deployment } = network;
  const address = `${communities.url}/lounge?public_key=${communities.key}`;
  // Bisi has to write before we join, because several cases of the first test act on this post.
  await bisi.do('joinCommunity', address);
  await bisi.do('writePost', `https://${deployment.TOLVAN_DOMAIN}/lounge`, 'Buy my shoes');
  await inbox.press('Control+Shift+c');
  await field('Enter Community URL').fill(address);
  await inbox.press('Enter');
  await inbox.findMessage('Buy my shoes').waitFor();
  // Our own post reveals the ID under which the community knows us: `recentPosts` starts with the
  // newest post, so the first entry is this one. The status "Sent" ensures that it has arrived.
  await write('Hello', 'Sent');
  const [{ vessa_id }] = communities.rooms.recentPosts('lounge');
  // Without these rights, the cases that rename the community, ban Bisi and delete Bisi's post
  // could not succeed.
  const rights = { admin: true, moderator: true, visible: true };
  communities.rooms.setRights('lounge', vessa_id, rights);
}

async function disconnect(): Promise<void> {
  // A fault without `on` covers every request, also those of the laptop and of the other devices.
  // The next line additionally tells the page of `inbox` that it is offline.
  network.faults.add({ refuse: true });
  await inbox.page.context().setOffline(true);
}

async function reconnect(): Promise<void> {
  // Removes all faults, not just the one from `disconnect`. A test that needs a fault of its own
  // after this call has to add it again.
  network.faults.clear();
  await inbox.page.context().setOffline(false);
}

const field = (placeholder: string) => inbox.page.getByPlaceholder(placeholder);
/**
 * If dialogs are stacked, the last one in the document is the one to act on.
 */
const dialog = () => inbox.page.getByRole('dialog').last();
const choose = (name: string) => dialog().getByRole('button', { name, exact: true }).click();
const waitForChat = (name: string) =>
  inbox.page.getByTestId('header-conversation-name').filter({ hasText: name }).waitFor();
/**
 * Matches the accessible name of our own message from start to end, so "again" with "Sent" fits
 * "You: again, " followed by anything that ends in "Sent". The text goes into the pattern as it
 * is, so it must not contain special characters of regular expressions.
 */
const waitForOurs = (text: string, status: string) =>
  inbox.page.getByRole('article', { name: new RegExp(`^You: ${text}, .*${status}$`) }).waitFor();

/**
 * Writes into whichever chat is open; callers have to open the right one first.
 */
async function write(text: string, status: string): Promise<void> {
  await inbox.findDraft().fill(text);
  await inbox.press('Enter');
  await waitForOurs(text, status);
}

async function closeDialogs(): Promise<void> {
  const dialogs = inbox.page.getByRole('dialog');
  // Each Escape has to close one dialog before the next is pressed. With two dialogs, the count
  // must fall below 2 and then below 1. Without dialogs, no key is pressed.
  for (let left = await dialogs.count(); left > 0; left--) {
    await inbox.press('Escape');
    await expect.poll(() => dialogs.count()).toBeLessThan(left);
  }
}

async function writeWithFile(text: string, status: string): Promise<void> {
  const file = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('the plan') };
  await inbox.page.locator('input[type=file]').setInputFiles(file);
  await write(text, status);
}

async function openGroup(name: string, setting: string): Promise<void> {
  // A failed first try can leave its dialogs open, and cases that call this in `start` run it
  // twice.
  await closeDialogs();
  await inbox.openChat(name);
  await inbox.page.getByTestId('header-conversation-name').click();
  await dialog().getByText(setting).click();
}

/**
 * Stops before the button that creates the group, so that a case can press it with or without a
 * network.
 */
async function createGroup(name: string): Promise<void> {
  await inbox.press('Escape', 'Control+Shift+g');
  await field('Enter a group name').fill(name);
  await field('Search Contacts').fill('bis');
  // Waits until the search has narrowed the list to Bisi. A click before that could match several
  // contacts.
  await expect.poll(() => inbox.page.getByTestId('select-contact').count()).toBe(1);
  // Force the click, because the row's own button covers the check mark.
  await inbox.page.getByTestId('select-contact').click({ force: true });
}

async function chooseInMenu(message: string, entry: string): Promise<void> {
  await inbox.openMenu(inbox.findMessage(message).getByText(message, { exact: true }));
  await inbox.page.getByRole('menuitem', { name: entry, exact: true }).click();
}

async function deleteForEveryone(message: string): Promise<void> {
  await chooseInMenu(message, 'Delete');
  await dialog().getByText('Delete for everyone').click();
  await choose('Delete');
}

async function openPayment(action: string): Promise<void> {
  // Leaving for another section first opens the wallet anew, even if it is the current section, as
  // it is when the withdrawal follows the payment to Bisi.
  await inbox.openSection('Chat');
  await inbox.openSection('Wallet');
  await inbox.findButton(action).click();
}

async function confirmPayment(amount: string): Promise<void> {
  await inbox.page.getByLabel('Amount').fill(amount);
  await inbox.findButton('Continue').click();
  // Typed without choosing a field, so the password field must have the focus after "Continue".
  // The final button is left to the caller.
  await inbox.page.keyboard.type(PASSWORD);
}

test('shows an error if an action fails without a network, and a second try with a network succeeds', async () => {
  const { page } = inbox;
  const { url, key, rooms } = network.communities;
  // `prepare` runs with a network. `start` runs twice, first without and then with a network, so
  // it must also work from the state that the failure leaves behind. `failure` is the text shown
  // after the first run, and `finish` waits for the success of the second. The order of the cases
  // matters, since later ones use the groups and messages of earlier ones.
  const cases: Array<{
    prepare: () => Promise<unknown>;
    start: () => Promise<unknown>;
    failure: string;
    finish: () => Promise<unknown>;
  }> = [
    {
      async prepare() {
        await inbox.press('Control+Shift+m');
        await field('Enter a Zeltoline').fill(FREE_LINE);
      },
      start: () => field('Enter a Zeltoline').press('Enter'),
      failure: `Couldn't look up Zeltoline ${FREE_LINE}`,
      // This message counts as success, because the window can't know it without an answer from
      // the network.
      finish: () => page.getByText(`Zeltoline ${FREE_LINE} doesn't exist`).waitFor(),
    },
    {
      prepare: () => createGroup('Friday dinner'),
      start: () => page.getByTestId('create-group-button').click(),
      failure: 'Failed to create group',
      finish: () => waitForChat('Friday dinner'),
    },
    {
      // The group that the previous case created is still the open chat, so the message lands
      // there.
      prepare: () => write('a slip', 'Sent'),
      async start() {
        // The whole way to the button is repeated on the second try, starting from closed dialogs.
        await openGroup('Friday dinner', 'Clear All Messages');
        await dialog().getByText('Clear for everyone').click();
        await choose('Clear');
      },
      failure: 'Failed to delete messages',
      finish: () => inbox.findMessage('a slip').waitFor({ state: 'detached' }),
    },
    {
      prepare: closeDialogs,
      async start() {
        await openGroup('Friday dinner', 'Delete Group');
        await choose('Delete Group');
      },
      failure: 'Failed to leave Friday dinner',
      finish: () => inbox.findChat('Friday dinner').waitFor({ state: 'detached' }),
    },
    {
      async prepare() {
        await inbox.openChat('Bisi');
        await write('a slip', 'Sent');
      },
      start: () => deleteForEveryone('a slip'),
      failure: 'Failed to delete message',
      finish: () => inbox.findMessage('a slip').waitFor({ state: 'detached' }),
    },
    {
      async prepare() {
        // While the previous dialog is closing, the window ignores shortcuts.
        await page.getByRole('dialog').waitFor({ state: 'detached' });
        await inbox.press('Control+Shift+c');
        await field('Enter Community URL').fill(`${url}/kitchen?public_key=${key}`);
      },
      start: () => inbox.findButton('Join').click(),
      failure: 'Failed to join community',
      finish: () => waitForChat('Kitchen'),
    },
    {
      prepare: () => inbox.openChat('Lounge'),
      async start() {
        await inbox.findMessage('Buy my shoes').press('Enter');
        await inbox.findButton('Red Heart').last().click();
      },
      failure: 'Something went wrong',
      finish: () =>
        expect.poll(() => Object.keys(rooms.recentPosts('lounge')[1].reactions)).toHaveLength(1),
    },
    {
      async prepare() {
        const conversationId = `https://${network.deployment.TOLVAN_DOMAIN}/lounge`;
        await inbox.openDialog({
          name: 'updateConversationDetailsModal',
          options: { conversationId },
        });
        await dialog().getByRole('textbox').first().fill('Lounge and bar');
      },
      // The second try clicks "Save" again without filling in the name, so the dialog and its text
      // must survive the failure.
      start: () => choose('Save'),
      failure: 'Something went wrong',
      finish: () => waitForChat('Lounge and bar'),
    },
    {
      prepare: () => chooseInMenu('Buy my shoes', 'Ban User'),
      start: () => choose('Ban User'),
      failure: 'Ban failed',
      finish: () => page.getByText('User banned').first().waitFor(),
    },
    {
      // The Lounge is still open from the cases before. The deletion comes after the reaction and
      // the ban because both need this message.
      prepare: async () => {},
      start: () => deleteForEveryone('Buy my shoes'),
      failure: 'Something went wrong',
      finish: () => inbox.findMessage('Buy my shoes').waitFor({ state: 'detached' }),
    },
    {
      async prepare() {
        await inbox.openDialog({
          name: 'editProfilePictureModal',
          options: { conversationId: us },
        });
        // In tests, this click adds a picture without opening the file dialog.
        await page.getByTestId('image-upload-section').click();
      },
      start: () => choose('Save'),
      failure: 'Failed to update profile',
      // The dialog stays open after a failure, so its disappearance shows that the picture was
      // saved.
      finish: () => page.getByRole('dialog').waitFor({ state: 'detached' }),
    },
    {
      async prepare() {
        await openPayment('Send');
        await page.getByLabel('Their Zeltoline').fill(LINE_OF_BISI);
        // The recipient has to be found while there is still a network, so that the payment itself
        // is the step that fails.
        await page.getByText('On Zelto App').waitFor();
        await confirmPayment('100.00');
      },
      start: () => inbox.findButton('Send ₦100.00').click(),
      failure: "Couldn't reach Zelto App.",
      finish: () => page.getByRole('heading', { name: '₦100.00 sent' }).waitFor(),
    },
    {
      async prepare() {
        await openPayment('Withdraw');
        await page.getByLabel('Bank').selectOption('Atlantic Trust');
        await page.getByLabel('Account number').fill('0123456789');
        await page.getByText('Holder of 0123456789').waitFor();
        await confirmPayment('1,000.00');
        // Waits for the figure that is ₦50.00 below the amount, so that everything shown before
        // the confirmation is loaded before the network goes away.
        await page.getByText('₦950.00').waitFor();
      },
      start: () => inbox.findButton('Withdraw ₦1,000.00').click(),
      failure: "Couldn't reach Zelto App.",
      finish: () => page.getByRole('heading', { name: 'Withdrawal on its way' }).waitFor(),
    },
  ];
  for (const { prepare, start, failure, finish } of cases) {
    await prepare();
    // Several cases expect the same error text, such as "Something went wrong". A message left
    // from the previous case would otherwise pass for the new failure.
    await page.getByTestId('vessa-toast').first().waitFor({ state: 'detached' });
    await disconnect();
    await start();
    await page.getByText(failure).first().waitFor();
    await reconnect();
    // Repeats the same action after the reconnection; nothing is prepared again.
    await start();
    await finish();
  }
});

test('finishes actions that were started without a network as soon as the network is back', async () => {
  const { page } = inbox;
  const [accepted, declined] = strangers;
  await accepted.do('write', us, 'may I?');
  await declined.do('write', us, 'Cheap watches');
  await closeDialogs();
  await inbox.openSection('Chat');
  await createGroup('Sunday lunch');
  await page.getByTestId('create-group-button').click();
  await waitForChat('Sunday lunch');
  await inbox.openChat('Bisi');
  // Makes the upload fail while the network is otherwise fine, which leaves a failed message for
  // the "Resend" case. The returned function removes this fault again.
  const makeRoom = network.faults.add({ on: 'POST /file', status: 507 });
  await writeWithFile('again', 'Failed to send');
  makeRoom();

  // Looks for the new name although two of the cases that use it act on "Sunday lunch": by the
  // time of the check, a later case has renamed the group.
  const isGroupUpToDate = () =>
    inbox.findChat('Monday lunch').locator('[data-status=sent]').waitFor();
  // All `start` functions run one after another without a network, so each has to leave the window
  // in a state where the next can begin. The `isDone` functions follow after the reconnection, in
  // reverse order.
  const cases = [
    {
      async start() {
        await page.getByTestId('message-request-banner').click();
        await page.getByText('may I?').click();
        await inbox.findButton('Accept').click();
        await page.getByText('You have accepted the message request').last().waitFor();
      },
      isDone: () =>
        expect
          .poll(async () => {
            // The stranger's device has to poll to receive our acceptance, so every round of the
            // check does that first.
            await accepted.do('poll');
            return (await accepted.do('look', us))?.didApproveMe;
          })
          .toBe(true),
    },
    {
      async start() {
        await page.getByText('Cheap watches').click();
        await inbox.findButton('Delete').click();
        await choose('Delete');
        await page.getByText('No pending message requests').waitFor();
        await inbox.findButton('Back').click();
      },
      // The laptop showed two requests. Its banner disappears when it has learned of both the
      // acceptance and the deletion.
      isDone: () =>
        laptop.page.getByTestId('message-request-banner').waitFor({ state: 'detached' }),
    },
    {
      async start() {
        await inbox.openMenu(inbox.findChat('Chidi'));
        await page.getByRole('menuitem', { name: 'Set Nickname' }).click();
        await dialog().getByRole('textbox').fill('Brother');
        await choose('Save');
      },
      isDone: () => laptop.findChat('Brother').waitFor(),
    },
    {
      async start() {
        await inbox.openMenu(inbox.findChat('Dayo'));
        await page.getByRole('menuitem', { name: 'Block' }).click();
        await choose('Block');
      },
      isDone: () => laptop.findChat('Dayo').waitFor({ state: 'detached' }),
    },
    {
      async start() {
        await openGroup('Sunday lunch', 'Invite Contacts');
        // This is Chidi under the nickname from the earlier case, which the window has to show
        // before it is synchronized.
        await dialog().getByText('Brother').click();
        await choose('Invite');
        // The window reports that the invitation wasn't sent. The test declines to try again, and
        // the change to the group still has to be sent later.
        await dialog().getByText('Invite not sent').waitFor();
        await dialog().getByText('Cancel').click();
        await inbox.findButton('Close').click();
      },
      isDone: isGroupUpToDate,
    },
    {
      async start() {
        await openGroup('Sunday lunch', 'Disappearing Messages');
        await dialog().getByText('1 day').click();
        await choose('Set');
        await dialog().getByText('Disappear After Send').waitFor();
        await inbox.findButton('Close').click();
      },
      isDone: isGroupUpToDate,
    },
    {
      async start() {
        // The group is still open from the previous case, so its header leads straight to the
        // name.
        await page.getByTestId('header-conversation-name').click();
        await page.getByTestId('edit-group-name').click();
        await dialog().getByRole('textbox').first().fill('Monday lunch');
        await choose('Save');
        await waitForChat('Monday lunch');
        await inbox.press('Escape');
      },
      isDone: isGroupUpToDate,
    },
    {
      async start() {
        await inbox.openChat('Lounge');
        await write('Nice here', 'Sending');
      },
      async isDone() {
        await inbox.openChat('Lounge');
        await waitForOurs('Nice here', 'Sent');
      },
    },
    {
      async start() {
        // Leaves Bisi's chat open for the three cases below, which write without opening a chat.
        await inbox.openChat('Bisi');
        await chooseInMenu('again', 'Resend');
        await waitForOurs('again', 'Sending');
      },
      async isDone() {
        await inbox.openChat('Bisi');
        await waitForOurs('again', 'Sent');
      },
    },
    {
      start: () => write('from the train', 'Sending'),
      isDone: () => waitForOurs('from the train', 'Sent'),
    },
    {
      start: () => writeWithFile('our plan', 'Sending'),
      isDone: () => waitForOurs('our plan', 'Sent'),
    },
    {
      async start() {
        await inbox.findButton('Record a voice message').click();
        // Holds the mouse button down for a second before releasing it, so the recording is at
        // least that long.
        await inbox.findButton('Stop').click({ delay: 1000 });
        await inbox.findButton('Send').click();
        await waitForOurs('Voice Message', 'Sending');
      },
      isDone: () => waitForOurs('Voice Message', 'Sent'),
    },
  ];
  for (const { page } of [inbox, laptop]) {
    // Both windows must show the two requests before the network goes away. Otherwise the laptop's
    // missing banner would prove nothing.
    await page.getByTestId('message-request-banner').getByText('2', { exact: true }).waitFor();
  }
  await disconnect();
  for (const { start } of cases) await start();
  await reconnect();
  // In reverse order, the checks for the last three messages come first, while Bisi's chat is
  // still open. The check for the Lounge, which switches to another chat, follows later.
  for (const { isDone } of cases.reverse()) await isDone();
});

test('after a start without a network, shows the official communities and the size of our swarm once the network is back', async () => {
  // Added before the restart, so that the application has no network from its first request.
  // `disconnect` then sets the restarted window offline as well.
  network.faults.add({ refuse: true });
  await inbox.restart();
  await disconnect();
  await inbox.press('Control+Shift+c');
  await field('Enter Community URL').waitFor();
  await reconnect();
  // This button belongs to an official community and appears in the dialog that is already open,
  // without another try by the user.
  await inbox.findButton('Help').waitFor();
  await disconnect();
  await inbox.restart();
  await inbox.openSection('Settings');
  await inbox.findButton('Network').click();
  // Confirms that the size was unknown at first, so the number below must have been loaded after
  // the reconnection.
  await inbox.page.getByText('Unavailable').first().waitFor();
  await reconnect();
  await expect.poll(() => inbox.page.getByTestId('your-swarm-amount').textContent()).toBe('5');
});

test('a deletion that ends late does not end the selection of messages in another chat', async () => {
  await closeDialogs();
  await inbox.openSection('Chat');
  await inbox.openChat('Bisi');
  await write('a typo', 'Sent');
  // Set after "a typo" has been sent, so that the deletion is what waits for its answer. "Buy
  // milk" is held up too, which is why it is expected to stay at "Sending".
  const answer = network.faults.hold({ on: 'storage' });
  await deleteForEveryone('a typo');
  await inbox.press('Control+Shift+n');
  await waitForChat('Note to Self');
  await write('Buy milk', 'Sending');
  await chooseInMenu('Buy milk', 'Select');
  answer();
  await inbox.page.getByTestId('vessa-toast').filter({ hasText: 'Message deleted' }).waitFor();
  // The selection was made in "Note to Self" while the deletion in Bisi's chat was pending, and it
  // has to outlast the deletion's success message.
  expect(await inbox.page.locator('.message-selected').count()).toBe(1);
});

test('after a start, shows new messages although the lookup of our swarm gets no answer', async () => {
  // The outages of the earlier tests may have removed nodes from our list. With too few nodes of our swarm, polling
  // would have to wait for the lookup.
  await inbox.page.evaluate(() => window.inbox.refreshNodes());
  // Until it polls, Bisi's device does not notice that the network is back.
  await bisi.do('poll');
  await bisi.do('write', us, 'Good night');
  await inbox.openChat('Bisi');
  // Shows that messages arrive again before the lookup is blocked, so a failure further down
  // points to the lookup.
  await inbox.findMessage('Good night').waitFor();
  // Must be in place before the restart, so that the lookup gets no answer until the new message
  // has been seen.
  const answer = network.faults.hold({ on: 'get_swarm' });
  await inbox.restart();
  await bisi.do('write', us, 'Good morning');
  await inbox.openChat('Bisi');
  await inbox.findMessage('Good morning').waitFor();
  answer();
});
