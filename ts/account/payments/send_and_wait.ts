/** Sends a transaction of our wallet and waits until it is confirmed. */
import {
  seedBytes,
  walletAddressOfSeed,
  walletKeyOfSeed,
} from '../../network/account_service/keys';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import {
  gasPrice,
  isTaken,
  nativeBalance,
  readUint,
  rebroadcast,
  receipt,
  rpc,
  rpcUint,
  txKnown,
} from './chain';
import { type SignedTransaction, signTransaction } from './transaction';

const CONFIRMATION_PATIENCE = 2 * DURATION.MINUTES;
const CONFIRMATION_PAUSE = 2 * DURATION.SECONDS;
/**
 * How many times the chain is asked before a payment is shown as failed. Some nodes lag behind, and after a
 * wrong "Failed" the user would pay again.
 */
export const LOOKS_BEFORE_FAILED = 3;

const UNREACHABLE = "Couldn't reach the ZELTOX network";
const REJECTED = 'The network rejected this transaction';

/**
 * Only repeat a transaction if `hash` is null or `hasReverted` is set. Otherwise it may still arrive, even if
 * there is an `error`.
 */
export interface ChainSendResult {
  hash: string | null;
  error: string | null;
  hasReverted?: true;
}

interface Call {
  from: string;
  to: string;
  data: string;
}

/** Runs one job at a time, since two transactions made at once would get the same nonce. */
const queue = new JobQueue();

/**
 * Returns true if a transaction sent at `time` should have arrived by now. A `time` far in the future counts,
 * too: the clock was set back since.
 */
export function hasWaitedSince(time: number): boolean {
  return Math.abs(NetworkTime.now() - time) >= CONFIRMATION_PATIENCE;
}

/** Runs `job` while no other transaction is being signed or sent. */
export function waitForTurn<T>(job: () => Promise<T>): Promise<T> {
  return queue.add(job);
}

/**
 * Signs a transaction, sends it and waits until it is confirmed. Before sending, calls `onSigned`, which can
 * store the transaction, so that it can be finished after a crash. If `onSigned` rejects, nothing is sent.
 */
export async function sendAndWait(
  to: string,
  data: string,
  onStep: (text: string) => void,
  onSigned?: (hash: string, raw: string) => unknown,
): Promise<ChainSendResult> {
  const seed = seedBytes();
  if (!seed) return { hash: null, error: 'Restore your account with your private key first' };
  const call = { from: walletAddressOfSeed(seed), to, data };
  let hash = '';
  let sentAt = 0;
  const problem = await queue.add(async () => {
    onStep('Preparing…');
    const signed = await prepare(call, walletKeyOfSeed(seed));
    if (typeof signed === 'string') return signed;
    try {
      await onSigned?.(signed.hash, signed.raw);
    } catch (error) {
      log.error('[zeltox] could not store a signed transaction', error);
      return "Couldn't save this transaction (nothing was sent)";
    }
    onStep('Sending…');
    hash = signed.hash;
    sentAt = NetworkTime.now();
    return send(signed, sentAt);
  });
  if (problem) return { hash: null, error: problem };
  onStep('Waiting for confirmation…');
  return waitForReceipt(hash, sentAt);
}

/** Returns the signed transaction, or an error text if it can't be made. */
async function prepare(call: Call, key: Uint8Array): Promise<SignedTransaction | string> {
  const nonce = await rpcUint('eth_getTransactionCount', [call.from, 'pending']);
  if (nonce === null) return UNREACHABLE;
  const price = await gasPrice();
  if (price === null) return UNREACHABLE;
  const answer = await rpc('eth_estimateGas', [{ ...call, value: '0x0' }]);
  const estimate = readUint(answer);
  if (!estimate) {
    const reason = answer?.error?.message;
    return reason ? `The network rejected this: ${reason}` : `${REJECTED} (nothing was sent)`;
  }
  const gasLimit = (estimate * 13n) / 10n;
  const balance = await nativeBalance(call.from);
  if (balance === null) return "Couldn't read your ZELTOX balance";
  const affordable = balance / gasLimit;
  if (affordable < price) return 'Not enough ZELTOX to cover the network fee';
  // Offer more than the current price. If the price rises above the offer, this transaction and all later
  // ones have to wait.
  const offer = (price * 5n) / 4n;
  const offered = offer < affordable ? offer : affordable;
  return signTransaction({ ...call, nonce, gasPrice: offered, gasLimit }, key);
}

/**
 * Sends a transaction. Returns the reason if the network has refused it, and null if it was sent or may have
 * been. Without a clear answer, asks the chain for some time whether it has the transaction, and sends it again
 * if the request seems to be lost. The chain carries it out only once, however often it is sent.
 */
async function send({ hash, raw }: SignedTransaction, sentAt: number): Promise<string | null> {
  const answer = await rpc('eth_sendRawTransaction', [raw]);
  if (isTaken(answer)) return null;
  let denials = 0;
  for (;;) {
    const isKnown = await txKnown(hash);
    if (isKnown) return null;
    if (isKnown === false) denials += 1;
    if (answer?.error && denials === LOOKS_BEFORE_FAILED) return answer.error.message || REJECTED;
    if (hasWaitedSince(sentAt)) return null;
    const isLost = isKnown === false && !answer?.error;
    if (isLost && (await rebroadcast(raw))) return null;
    await sleepFor(CONFIRMATION_PAUSE);
  }
}

async function waitForReceipt(hash: string, sentAt: number): Promise<ChainSendResult> {
  for (;;) {
    const ended = await receipt(hash);
    if (ended?.ok) return { hash, error: null };
    if (ended) return { hash, error: 'Transaction reverted on chain', hasReverted: true };
    if (hasWaitedSince(sentAt)) {
      return { hash, error: 'Not confirmed yet — check again before retrying' };
    }
    await sleepFor(CONFIRMATION_PAUSE);
  }
}
