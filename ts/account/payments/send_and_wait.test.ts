/** Sends transactions on the local chain while answers get lost and transactions are delayed. */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { TOKEN } from '../../../devnet/account_service/chain';
import { saveRecoveryPhrase } from '../../data/storage';
import { generateMnemonic } from '../../identity/mnemonic';
import { ourWalletAddress } from '../../network/account_service/keys';
import { connectNetwork } from '../../network/testing/connect_network';
import { share } from '../../util/testing/share';
import { burnData, tokenBalance, transferData } from './chain';
import { sendAndWait } from './send_and_wait';

const OTHER = `0x${'Ab'.repeat(20)}`;
const UNCONFIRMED = 'Not confirmed yet — check again before retrying';
const UNREACHABLE = "Couldn't reach the ZELTOX network";
const REJECTED = 'The network rejected this transaction (nothing was sent)';
const SEND = 'eth_sendRawTransaction';
const LOOK_UP = 'eth_getTransactionByHash';

const client = share(() => connectNetwork({ clock: () => now }), 'stop');
/** The clock of the wallet and of the network. A pause only moves it forward and takes no real time. */
let now = 1_800_000_000_000;
vi.mock('../../util/promise', async importOriginal => ({
  ...(await importOriginal<object>()),
  // Waits of minutes pass at once, yet every time limit sees the clock move on as it would in a
  // real wait.
  sleepFor: async (ms: number) => {
    now += ms;
  },
}));

beforeAll(async () => {
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  // Must come first, since the wallet's address depends on the stored phrase.
  await saveRecoveryPhrase(await generateMnemonic());
  const { chain } = client.network.accountService;
  chain.give('gas', ourWalletAddress()!, 10n ** 18n);
  chain.give('token', ourWalletAddress()!, 1000n);
});
afterEach(() => client.network.faults.clear());

/**
 * Serves as the `when` condition of a fault: it sets the clock back by a day, then returns true so
 * that the fault applies.
 */
const setClockBack = () => {
  now -= 86_400_000;
  return true;
};
const steps: string[] = [];
const pay = (units: bigint, onSigned?: () => unknown) =>
  sendAndWait(TOKEN, transferData(OTHER, units), step => steps.push(step), onSigned);
const received = () => tokenBalance(TOKEN, OTHER);
const done = { hash: expect.stringMatching(/^0x[0-9a-f]{64}$/), error: null };

test('carries out payments that start at the same time, each once', async () => {
  const { chain } = client.network.accountService;
  chain.gasPrice *= 3n;
  // Delays just one transaction by a minute, while the other two payments are already waiting to
  // be made.
  client.network.faults.add({ on: SEND, mineAfterMs: 60_000, times: 1 });
  // The amounts 1, 2 and 4 add up to 7. If one payment were lost or made twice, the sum would
  // differ.
  expect(await Promise.all([pay(1n), pay(2n), pay(4n)])).toEqual([done, done, done]);
  expect(await received()).toBe(7n);
  expect(steps.slice(0, 2)).toEqual(['Preparing…', 'Sending…']);
  expect(await sendAndWait(TOKEN, burnData(3n), () => {})).toEqual(done);
  // Of the 1000 tokens, 7 were paid and 3 destroyed.
  expect(await tokenBalance(TOKEN, ourWalletAddress()!)).toBe(990n);
  // After the transaction is signed, the chain's fee rises by a quarter.
  const raisePrice = () => {
    chain.gasPrice = (chain.gasPrice * 5n) / 4n;
  };
  expect(await pay(1n, raisePrice)).toEqual(done);
});

test('returns the hash of a transaction that was sent or may have been sent', async () => {
  const { faults } = client.network;
  const before = (await received())!;
  const notSent = (error: string) => ({ hash: null, error });
  const sent = (error: string | null) => ({ ...done, error });
  const refusal = { status: 200, body: { error: { code: -32000, message: 'busy' } } };
  // Each row has a fault, the result that `pay` must return, and the units that must reach the
  // receiver.
  for (const [fault, result, units] of [
    [{ on: SEND, loseAnswer: true }, sent(null), 1n],
    [{ on: SEND, mineAfterMs: 60_000 }, sent(null), 1n],
    [{ on: SEND, ...refusal }, notSent('busy'), 0n],
    [{ on: SEND, refuse: true }, sent(null), 1n],
    [{ on: SEND, forget: true }, sent(UNCONFIRMED), 0n],
    [
      { on: SEND, revert: true },
      { ...sent('Transaction reverted on chain'), hasReverted: true },
      0n,
    ],
    // Setting the clock back does not prolong the wait.
    [{ on: SEND, forget: true, when: setClockBack }, sent(UNCONFIRMED), 0n],
    [{ on: 'eth_getTransactionCount', refuse: true }, notSent(UNREACHABLE), 0n],
    [{ on: 'eth_gasPrice', refuse: true }, notSent(UNREACHABLE), 0n],
    [{ on: 'eth_estimateGas', status: 200, body: { result: '0x0' } }, notSent(REJECTED), 0n],
  ] as const) {
    // The fault hits one request only, so a repeated request gets through. That is why a refused
    // send can still end in success.
    faults.add({ ...fault, times: 1 });
    const balance = (await received())!;
    // The fault serves as the message, so that a failure shows which row it belongs to.
    expect(await pay(1n), JSON.stringify(fault)).toEqual(result);
    expect(await received()).toBe(balance + units);
    faults.clear();
  }
  // The wallet has fewer than 1000 tokens left, so the transfer is rejected before anything is
  // sent, and there is no hash.
  expect(await pay(5000n)).toEqual(
    notSent('The network rejected this: execution reverted: transfer amount exceeds balance'),
  );
  // The transaction arrives, although the node answers both requests with an error. With an error, `result:
  // null` does not mean that the node doesn't know the transaction.
  const busy = { error: { message: 'busy' } };
  faults.add({ on: SEND, change: () => busy, times: 1 });
  faults.add({ on: LOOK_UP, status: 200, body: { ...busy, result: null }, times: 1 });
  expect(await pay(1n)).toEqual(done);
  faults.add({ on: SEND, ...refusal, times: 1 });
  faults.add({ on: LOOK_UP, refuse: true, times: 1 });
  // Here the node refuses the transaction and the lookup gets no answer at all. The node's refusal
  // then decides, and the payment counts as not sent.
  expect(await pay(1n)).toEqual(notSent('busy'));

  const fail = () => Promise.reject(new Error('disk full'));
  // `onSigned` runs between signing and sending. If it fails, the transaction must not go out,
  // since the wallet would have no record of it.
  expect(await pay(1n, fail)).toEqual(notSent("Couldn't save this transaction (nothing was sent)"));
  // Three rows of the table and the payment after the two "busy" answers brought one unit each.
  // All other attempts must have brought nothing.
  expect(await received()).toBe(before + 4n);
});
