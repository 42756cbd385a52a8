/** Two people deposit, send and withdraw money, each in a window of their own. */
import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { formatNaira } from '../ts/account/payments/amounts';
import { prettyZeltoline } from '../ts/network/lines/zeltoline';
import { DURATION } from '../ts/util/constants';
import { type Inbox, startInbox } from './inbox';
import type {} from './wallet_page';

/**
 * Both accounts use it. `confirm` types it for each payment.
 */
const PASSWORD = 'correct horse';
/**
 * Has eleven digits like a real Zeltoline, but belongs to neither of the two accounts opened
 * below.
 */
const FOREIGN_LINE = '09000000001';

let network: Network;
let folder: string;
let inboxes: Inbox[];
let amaka: Page;
let bisi: Page;
/**
 * Index 0 is Amaka's and index 1 is Bisi's, in the same order as `inboxes`.
 */
let lines: string[];

beforeAll(async () => {
  // Comes first, because the windows need its deployment in their configuration.
  network = await startNetwork();
  folder = await mkdtemp(path.join(tmpdir(), 'zelto-browser-'));
  // This program replaces the user's browser. It only stores the address that it should open.
  const browser = path.join(folder, 'xdg-open');
  await writeFile(browser, `#!/bin/sh\necho "$1" > ${folder}/address\n`);
  await chmod(browser, 0o755);
  const options = {
    module: path.join(import.meta.dirname, 'wallet_page.ts'),
    config: { deployment: network.deployment },
    env: { PATH: `${folder}:${process.env.PATH}` },
  };
  inboxes = await Promise.all([startInbox(options), startInbox(options)]);
  [amaka, bisi] = inboxes.map(({ page }) => page);
  // Opens both accounts in the pages and keeps the Zeltolines that they receive.
  lines = await Promise.all(
    [amaka, bisi].map((page, index) =>
      page.evaluate(([name, password]) => window.openAccount(name, password), [
        ['amaka', 'bisi'][index],
        PASSWORD,
      ] as const),
    ),
  );
  const bisiId = await bisi.evaluate(() => window.inbox.ourId());
  // Binds the number to Bisi's identity but to a wallet address that isn't hers. `sendToBisi`
  // checks how the window treats this.
  network.accountService.chain.bindLine(FOREIGN_LINE, bisiId, `0x${'ee'.repeat(20)}`);
  await Promise.all(
    [amaka, bisi].map(page => page.getByRole('button', { name: 'Wallet' }).click()),
  );
}, 120_000);
afterAll(async () => {
  // If the setup has failed, some of these variables are still undefined. The windows stop before
  // the network that they use.
  await Promise.all((inboxes ?? []).map(inbox => inbox.stop()));
  await network?.stop();
  await rm(folder, { recursive: true });
});

/** Expects this balance on the chain and in the wallet, and this newest row in the wallet's statement. */
async function expectWallet(page: Page, kobo: number, amount: string, row: string): Promise<void> {
  const { payments } = network.accountService;
  // The balance on the chain is read once and not polled, so the payment must be complete before
  // this function is called. There are 100 kobo to a naira: 495,000 is ₦4,950.00.
  expect(payments.koboOf(lines[page === amaka ? 0 : 1])).toBe(kobo);
  const refresh = page.getByRole('button', { name: 'Refresh', exact: true });
  // Unlike a key press, a click waits until an earlier refresh has ended.
  await refresh.click();
  await expect.poll(() => page.getByRole('status').first().textContent()).toBe(amount);
  await expect.poll(() => page.getByRole('listitem').first().textContent()).toContain(row);
  // The button is disabled while the wallet loads. Afterwards it has the focus again.
  await refresh.and(page.locator(':focus')).waitFor();
}

/**
 * Fills in the form and confirms, but doesn't wait for a result. This lets the tests interrupt the
 * payment or watch it while it is pending.
 */
async function sendToBisi(amount: string): Promise<void> {
  await amaka.getByRole('button', { name: 'Send', exact: true }).click();
  // This Zeltoline is registered with Bisi's account, but with somebody else's wallet. So the window must not
  // show Bisi's name.
  await amaka.keyboard.type(FOREIGN_LINE);
  await amaka.getByText('On Zelto App', { exact: true }).waitFor();
  await amaka.getByLabel('Their Zeltoline').fill('');
  // Types without choosing a field, so it also relies on the focus having stayed in the one just
  // emptied.
  await amaka.keyboard.type(lines[1]);
  await amaka.getByText('On Zelto App · @bisi').waitFor();
  await amaka.getByLabel('Amount').fill(amount);
  await confirm(amaka, `Send ₦${amount}`);
}

/**
 * The fee here is ₦50, so `payout` is `amount` less 50: 1,000.00 pays out 950.00. The caller gives
 * both, so the displayed fee is checked and not calculated.
 */
async function withdraw(amount: string, payout: string): Promise<void> {
  await bisi.getByRole('button', { name: 'Withdraw' }).click();
  await bisi.getByLabel('Bank').selectOption('Atlantic Trust');
  // The space must not matter. The next line expects the ten digits without it.
  await bisi.getByLabel('Account number').fill('01234 56789');
  await bisi.getByText('Holder of 0123456789').waitFor();
  await bisi.getByLabel('Amount').fill(amount);
  await bisi.getByText(`You receive ₦${payout}`).waitFor();
  await confirm(bisi, `Withdraw ₦${amount}`);
  await finish(bisi, 'Withdrawal on its way');
}

async function confirm(page: Page, action: string): Promise<void> {
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.keyboard.type(PASSWORD);
  // The double click imitates an impatient user. It must still lead to a single payment, which the
  // balances and the count of password checks confirm.
  await page.getByRole('button', { name: action }).dblclick();
}

async function finish(page: Page, title: string): Promise<void> {
  await page.getByRole('heading', { name: title }).waitFor();
  // Works without choosing a button, because the result page has the focus on the one that closes
  // it.
  await page.keyboard.press('Enter');
}

test('deposits, sends and withdraws money exactly once', async () => {
  await amaka.getByText('No transactions yet').waitFor();
  await amaka.getByRole('button', { name: 'Add money' }).first().click();
  await amaka.keyboard.type('5,000');
  await amaka.keyboard.press('Enter');
  await amaka.getByText('Finish paying in your browser.').waitFor();
  // The file doesn't exist until the application has opened the browser. Until then, the error
  // becomes an empty text and the poll continues.
  const readAddress = () => readFile(path.join(folder, 'address'), 'utf8').catch(() => '');
  await expect.poll(readAddress).toMatch(/^http/);
  // `echo` has added a line break to the address, which `trim` removes. The request plays the part
  // of the person who pays.
  await fetch(`${(await readAddress()).trim()}?pay=now`);
  await amaka.getByRole('button', { name: 'Statement' }).last().click();
  // A deposit costs 1 %: of ₦5,000.00, ₦4,950.00 arrive.
  await expectWallet(amaka, 495_000, '₦4,950.00', '+₦4,950.00');

  // Going back or leaving while the password is being checked cancels the payment.
  for (const exit of ['Back', 'Statement']) {
    // `hold` keeps back the answer to the next password check and returns the function that
    // releases it. This leaves time to press the button while the check is running.
    const answer = network.faults.hold({ on: 'POST /account/login', times: 1 });
    await sendToBisi('99.00');
    await amaka.getByRole('button', { name: exit }).last().click();
    // The check succeeds only now, after the user has left. If this still sent the money, the
    // balance below would be ₦99.00 too low.
    answer();
    await amaka.getByRole('button', { name: 'Statement' }).last().click();
  }
  await sendToBisi('1,234.56');
  await finish(amaka, '₦1,234.56 sent');
  await amaka
    .getByRole('button', { name: 'Send', exact: true })
    .and(amaka.locator(':focus'))
    .waitFor();
  // 495,000 less 123,456 kobo is 371,544, so neither of the two cancelled payments has gone
  // through.
  await expectWallet(amaka, 371_544, '₦3,715.44', '−₦1,234.56');
  await expectWallet(bisi, 123_456, '₦1,234.56', '+₦1,234.56');

  // After the user has left the wallet during a payment, the wallet shows the payment as pending, and later
  // its result.
  network.faults.add({ on: 'eth_sendRawTransaction', mineAfterMs: DURATION.HOURS, times: 1 });
  // The transaction is accepted but stays out of the chain until `mineLate` is called, so the
  // wallet has to show it as pending.
  await sendToBisi('650.00');
  await amaka.getByText('Waiting for confirmation…').waitFor();
  await amaka.getByRole('button', { name: 'Settings', exact: true }).click();
  await amaka.getByRole('button', { name: 'Log out' }).click();
  // The question before logging out names the unfinished payment. Cancelling keeps the user logged
  // in.
  await amaka.getByText('₦650.00 to Zeltoline').waitFor();
  await amaka.getByRole('button', { name: 'Cancel' }).click();
  await amaka.getByRole('button', { name: 'Wallet', exact: true }).click();
  await amaka.getByRole('button', { name: 'Statement' }).last().click();
  await amaka.getByRole('listitem').filter({ hasText: '₦650.00' }).getByText('Pending').waitFor();
  // The service lists this payment only after Bisi's balance has changed.
  let isListedLate = true;
  const stopFault = network.faults.add({
    on: 'GET /zeltox/history',
    // Hides the incoming payment from one answer. Its value has six decimals, so ₦650.00 is
    // 650000000. Outgoing items stay, or Amaka's own row would vanish too.
    change({ items }: { items: { direction: string; value: string }[] }) {
      const known = items.filter(item => item.direction === 'out' || item.value !== '650000000');
      // Changes nothing while the payment isn't there yet, and nothing after it has been hidden
      // once. Thus the flag turns false only if the late listing has really happened.
      if (!isListedLate || known.length === items.length) return { items };
      isListedLate = false;
      return { items: known };
    },
  });
  network.accountService.chain.mineLate();
  // 371,544 less 65,000 kobo is 306,544.
  await amaka.getByText('₦3,065.44').waitFor();
  await bisi.getByText('+₦650.00').waitFor({ timeout: 60_000 });
  // Makes sure that Bisi's row appeared although the first answer lacked it, so her wallet must
  // have asked again.
  expect(isListedLate).toBe(false);
  stopFault();

  const checks = network.requests.filter(({ what }) => what === 'POST /account/login');
  // Four payments were confirmed so far: two cancelled ones, ₦1,234.56 and ₦650.00. A double click
  // that checked the password twice would add a fifth entry. The poll gives the last answers time
  // to be recorded.
  await expect.poll(() => checks.map(({ status }) => status)).toEqual([200, 200, 200, 200]);
  await withdraw('1,000.00', '950.00');
  // 123,456 plus 65,000 less 100,000 kobo is 88,456.
  await expectWallet(bisi, 88_456, '₦884.56', 'Atlantic Trust ••6789');
  const { payments } = network.accountService;
  // Exactly one payout, of the amount less the fee.
  expect(payments.listPayouts()).toEqual([{ withdrawal: 1, kobo: 95_000 }]);
  expect(payments.koboOf(lines[0])).toBe(306_544);

  // A long statement is drawn in parts, but can be scrolled to its end.
  const deposit = { line: lines[0], id: '', fields: { amount: '100' }, origin: '' };
  // Calls the service directly, which is much faster than the form. The deposits add rows but
  // don't change the balance, as the next check shows.
  for (let count = 0; count < 100; count++) payments.requests['POST /naira/deposits'](deposit);
  await expectWallet(amaka, 306_544, '₦3,065.44', '+₦99.00');
  await amaka.getByRole('heading', { name: 'Transactions' }).click();
  await amaka.keyboard.press('End');
  // The oldest row is the last one, so it is found only if scrolling has drawn the rest of the
  // statement.
  await amaka.getByText('+₦4,950.00').waitFor();
}, 120_000);

test('finishes an interrupted withdrawal after the user has signed out and in again', async () => {
  // Has no `times`, so each attempt fails until the faults are cleared. The withdrawal therefore
  // can't finish while Bisi is signed in.
  network.faults.add({ on: 'POST /naira/withdrawals/burn', refuse: true });
  await withdraw('200.00', '150.00');
  await bisi.getByRole('button', { name: 'Settings', exact: true }).click();
  await bisi.getByRole('button', { name: 'Privacy' }).click();
  // Groups the eleven digits as the window does: 09000000001 becomes 09 000 000 001.
  const line = lines[1].replace(/^(..)(...)(...)/, '$1 $2 $3 ');
  await bisi.getByText(`Signed in as Zeltoline ${line}. Calls are ready.`).waitFor();
  const lineInProfile = bisi.getByRole('button', { name: 'Your profile' }).getByText(line);
  await lineInProfile.waitFor();
  await bisi.getByRole('button', { name: 'Sign out' }).click();
  await lineInProfile.waitFor({ state: 'detached' });
  await bisi.getByRole('button', { name: 'Log out' }).click();
  // The unfinished withdrawal has outlived the sign-out, and the user is warned before deleting it
  // by logging out.
  await bisi.getByText("These payments aren't finished. Sign in again under Privacy").waitFor();
  await bisi.getByRole('button', { name: 'Cancel' }).click();
  // Happens before the new sign-in, so that the withdrawal can then be completed.
  network.faults.clear();
  const password = bisi.getByRole('textbox', { name: 'Password', exact: true });
  await password.press('Enter');
  await bisi.getByText('Enter your Zeltoline (11 digits).').waitFor();
  // Dashes between the groups must be accepted as well.
  await bisi.getByRole('textbox', { name: 'Your Zeltoline' }).fill(line.replaceAll(' ', '-'));
  await password.fill('wrong');
  await password.press('Enter');
  await bisi.getByText("Couldn't sign in. Try again.").waitFor();
  await password.fill(PASSWORD);
  await bisi.getByRole('button', { name: 'Sign in' }).click();
  await bisi.getByText(`Signed in as Zeltoline ${line}.`).waitFor();
  await lineInProfile.waitFor();
  const { accounts, payments } = network.accountService;
  // Signing in is enough to continue: ₦200.00 less the fee is 15,000 kobo. The first payout is
  // still in the list, so only the presence of the second is checked.
  await expect.poll(() => payments.listPayouts()).toContainEqual({ withdrawal: 2, kobo: 15_000 });

  // Makes the service refuse the session while the window still believes that it is signed in.
  accounts.expireTokens(lines[1]);
  await bisi.getByRole('button', { name: 'Wallet', exact: true }).click();
  await bisi.getByRole('button', { name: 'Refresh', exact: true }).click();
  // The known rows stay visible with this note, because the refresh couldn't confirm them.
  await bisi.getByText('This statement may be out of date.').waitFor();
  await bisi.getByRole('button', { name: 'Withdraw' }).click();
  await bisi.getByLabel('Amount').fill('500');
  await bisi.getByRole('button', { name: 'Sign in' }).click();
  await bisi.getByText('Your session has expired. Sign in again.').waitFor();
  await password.fill(PASSWORD);
  await password.press('Enter');
  await bisi.getByText(`Signed in as Zeltoline ${line}.`).waitFor();

  // The session expires again while this page is open.
  accounts.expireTokens(lines[1]);
  // Refreshes from inside the page, since the button for it belongs to the wallet and the Privacy
  // page is open.
  await bisi.evaluate(() => window.refreshWallet());
  await bisi.getByText('Your session has expired. Sign in again.').waitFor();
});

/**
 * Finds the banner about a payment that was not sent. It lies outside the wallet, so it can be
 * seen from a chat.
 */
const findUnsent = (hasText: string | RegExp) =>
  amaka.getByTestId('unsent-payment').filter({ hasText });

test('shows a banner if a payment fails after the user has left the wallet', async () => {
  // Stops the payment after the password check but before the transaction is sent, so there is
  // time to leave the wallet.
  const answer = network.faults.hold({ on: 'eth_gasPrice', times: 1 });
  await sendToBisi('300.00');
  await amaka.getByText('Keep Zelto App open until this finishes.').waitFor();
  await amaka.getByRole('button', { name: 'Chat', exact: true }).click();
  // The next step is set to fail while the payment still waits. Only then does `answer` let it
  // continue.
  const stopFault = network.faults.add({ on: 'eth_estimateGas', refuse: true });
  answer();
  await findUnsent(/^Not sent: ₦300.00 to .* The network rejected this transaction/).waitFor();
  stopFault();
  await amaka.getByRole('button', { name: 'Wallet', exact: true }).click();
  await amaka.getByRole('button', { name: 'Statement' }).last().click();
});

test.each([
  ['POST /account/login', '41.00'],
  ['eth_gasPrice', '42.00'],
])(
  'shows a banner if the user leaves the wallet just when an error of %s appears',
  async (on, amount) => {
    const stopFault = network.faults.add({ on, refuse: true });
    // Clicks on "Chat" from within the page as soon as the error text appears. A command from the
    // test would arrive too late to hit this moment.
    await amaka.evaluate(() => {
      const chat = document.querySelector<HTMLElement>('nav [aria-label=Chat]')!;
      new MutationObserver((_, observer) => {
        if (!document.querySelector('main')?.textContent.includes("Couldn't")) return;
        // Stops watching before the click, because the click changes the page again and would call
        // this function once more.
        observer.disconnect();
        chat.click();
      }).observe(document.body, { childList: true, characterData: true, subtree: true });
    });
    await sendToBisi(amount);
    await findUnsent(`Not sent: ₦${amount}`).waitFor();
    stopFault();
    // The test that follows expects the wallet to be open at its start page.
    await amaka.getByRole('button', { name: 'Wallet', exact: true }).click();
    await amaka.getByRole('button', { name: 'Statement' }).last().click();
  },
);

test('sends what was typed before Enter, and says so if a payment is not made', async () => {
  const { payments } = network.accountService;
  // The balance depends on the earlier tests, so the check at the end is relative to it.
  const before = payments.koboOf(lines[0]);
  const receiver = `Zeltoline ${prettyZeltoline(lines[1])}`;
  // The user types the password before the wallet knows the receiver.
  const answerLookUp = network.faults.hold({ on: 'eth_call' });
  await amaka.getByRole('button', { name: 'Send', exact: true }).click();
  await amaka.keyboard.type(lines[1]);
  await amaka.keyboard.press('Tab');
  await amaka.keyboard.type('50');
  await amaka.keyboard.press('Enter');
  await amaka.keyboard.type(PASSWORD);
  await amaka.keyboard.press('Enter');
  // New look-ups are no longer held from here on. The call after it releases those already
  // waiting.
  network.faults.clear();
  answerLookUp();
  await amaka.getByText('@bisi', { exact: true }).waitFor();
  // The receiver became known only after the typing, so the user still has to confirm it by this
  // button.
  await amaka.getByRole('button', { name: 'Send ₦50.00' }).click();
  await finish(amaka, '₦50.00 sent');

  // The user opens a chat while the password is being checked.
  const answerCheck = network.faults.hold({ on: 'POST /account/login', times: 1 });
  await sendToBisi('60.00');
  await amaka.getByRole('button', { name: 'Chat', exact: true }).click();
  const unsent = findUnsent(`Not sent: ₦60.00 to ${receiver} (@bisi).`);
  // The button to dismiss the banner is next to the text, inside the same parent.
  await unsent.locator('..').getByRole('button').click();
  await unsent.waitFor({ state: 'detached' });
  // The check succeeds after the payment has been given up, and must not revive it.
  answerCheck();
  await amaka.getByRole('button', { name: 'Wallet', exact: true }).click();

  // The user makes the same payment twice.
  network.faults.add({ on: 'eth_sendRawTransaction', mineAfterMs: DURATION.HOURS, times: 1 });
  await sendToBisi('70.00');
  await amaka.getByText('Waiting for confirmation…').waitFor();
  await amaka.getByRole('button', { name: 'Statement' }).last().click();
  await sendToBisi('70.00');
  // The first ₦70.00 are not confirmed yet, so the second payment is stopped with this explanation
  // rather than made.
  await amaka.getByText(`An earlier payment of ₦70.00 to ${receiver} is still`).waitFor();
  network.accountService.chain.mineLate();
  await amaka.getByRole('button', { name: 'Statement' }).last().click();
  // Only ₦50.00 and one payment of ₦70.00 have left the account, together 12,000 kobo. The ₦60.00
  // and the second ₦70.00 have not.
  await expectWallet(amaka, before - 12_000, formatNaira(before - 12_000), '−₦70.00');
});

test('if another device spends the money while the user types the password, lets the user finish, and then refuses the payment', async () => {
  const { accounts, chain } = network.accountService;
  await amaka.getByRole('button', { name: 'Send', exact: true }).click();
  await amaka.keyboard.type(lines[1]);
  await amaka.getByLabel('Amount').fill('500');
  await amaka.getByRole('button', { name: 'Continue' }).click();
  // Types only a part of the password, so that the balance changes in the middle of it.
  await amaka.keyboard.type(PASSWORD.slice(0, 5));

  const wallet = accounts.walletOf(lines[0]);
  // A negative amount takes money away, here the whole balance.
  chain.give('token', wallet, -chain.balanceOf('token', wallet));
  await amaka.evaluate(() => window.refreshWallet());
  await amaka.getByText('₦0.00', { exact: true }).waitFor();
  // The remaining letters complete the password only if the refresh has kept both the field's text
  // and its focus.
  await amaka.keyboard.type(PASSWORD.slice(5));
  await amaka.getByRole('button', { name: 'Send ₦500.00' }).click();
  await amaka.getByText('Your balance is too low').waitFor();
});

test('shows the new user name in the settings when another device has changed it', async () => {
  const { accounts } = network.accountService;
  await amaka.getByRole('button', { name: 'Settings', exact: true }).click();
  // Waits for the old name first, so that the new one below can only come from an update.
  await amaka.getByText('@amaka', { exact: true }).waitFor();
  // The user changes it on the phone and returns to this window, whose settings are still open.
  accounts.changeUsername(lines[0], 'amaka.obi');
  // Each poll sends another focus event, which makes the page ask for the name again.
  const returnToWindow = async () => {
    await amaka.evaluate(() => window.dispatchEvent(new Event('focus')));
    return amaka.getByText('@amaka.obi', { exact: true }).isVisible();
  };
  // Once may not be enough, since a request that began before the change may still be running.
  await expect.poll(returnToWindow, { timeout: 10_000 }).toBe(true);
  await amaka.getByRole('button', { name: 'Chat', exact: true }).click();
  accounts.changeUsername(lines[0], 'amaka.eze');
  // Opening the settings must load the name as well, without the window receiving the focus.
  await amaka.getByRole('button', { name: 'Settings', exact: true }).click();
  await amaka.getByText('@amaka.eze', { exact: true }).waitFor();
});
