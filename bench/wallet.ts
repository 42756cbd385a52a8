/**
 * Measures in a real window how long the wallet takes to open with the longest possible list of transactions.
 */
import { type Network, startNetwork } from '../devnet/network';
import type {} from '../ts/screens/wallet/testing/measure_wallet';
import type { Row } from './row';
import { withInbox } from './with_inbox';

/**
 * Starts a local network, opens an account in the window and gives it a long history before the
 * wallet is shown. The page then times the opening and the scrolling to the end, together with
 * plain elements that serve as the baseline for both results. The network is handed to withInbox,
 * which stops it.
 */
const PAGE_MODULE = 'ts/screens/wallet/testing/measure_wallet.ts';
const ROUNDS = 31;
/**
 * Adds up to 700 rows, the number named in the result below.
 */
const ROWS = { deposits: 300, withdrawals: 300, transactions: 100 };

export async function benchWallet(): Promise<Row[]> {
  const network = await startNetwork();
  return withInbox({ module: PAGE_MODULE, network }, async ({ page }) => {
    // The account must exist first, because its Zeltoline decides who gets the rows. The rows are
    // added before the click, so the wallet opens with them.
    fill(network, await page.evaluate(() => window.openAccount('amaka', 'correct horse')));
    await page.getByRole('button', { name: 'Wallet' }).click();
    await page.getByRole('listitem').first().waitFor();
    const rows = ROWS.deposits + ROWS.withdrawals + ROWS.transactions;
    const { first, last, plain } = await page.evaluate(
      ([rows, rounds]) => window.measureWallet(rows, rounds),
      [rows, ROUNDS],
    );
    const compare = (what: string, time: number): Row => ({
      what,
      ours: `${time.toFixed(1)} ms`,
      beside: `${plain.toFixed(1)} ms (the same rows as plain elements)`,
      ratio: time / plain,
      aim: 1.5,
    });
    return [
      compare('open the wallet with 700 transactions, until it is painted', first),
      compare('the same, until its end is painted after scrolling there', last),
    ];
  });
}

function fill({ accountService }: Network, line: string): void {
  const { accounts, chain, payments } = accountService;
  // Calls the payment handlers directly, without HTTP. The sign-in check of the service is
  // skipped, so the line is passed in here.
  const request = (what: string) =>
    payments.requests[what]({ line, id: '', fields: { amount: '1234.50' }, origin: '' });
  for (let row = 0; row < ROWS.deposits; row++) request('POST /naira/deposits');
  for (let row = 0; row < ROWS.withdrawals; row++) request('POST /naira/withdrawals');
  for (let row = 0; row < ROWS.transactions; row++) {
    chain.issue('token', accounts.walletOf(line), 12_345_000n);
  }
}
