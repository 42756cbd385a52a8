/** Sends a transaction of our wallet so that nothing is ever paid twice. */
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
  receipt,
  rpc,
  rpcUint,
  txKnown,
} from './chain';
import { type SignedTransaction, signTransaction } from './transaction';

const CONFIRMATION_PATIENCE = 2 * DURATION.MINUTES;
const CONFIRMATION_PAUSE = 2 * DURATION.SECONDS;
/** Some nodes are behind the others, and a user who reads "Failed" pays again. */
export const LOOKS_BEFORE_FAILED = 3;

const UNREACHABLE = "Couldn't reach the ZELTOX network";
const REJECTED = 'The network rejected this transaction';

/**
 * Without a hash it has surely not been sent. With a hash and an error it has failed for good
 * (`hasReverted`), or it is still under way and must not be paid again.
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

/** Two transactions that are made at once would take each other's place. */
const queue = new JobQueue();

/**
 * By then a transaction has arrived, unless something is wrong. A clock that is set back meanwhile must
 * not make anybody wait until it has caught up.
 */
export function hasWaitedSince(time: number): boolean {
  return Math.abs(NetworkTime.now() - time) >= CONFIRMATION_PATIENCE;
}

/** For whoever sends a transaction again: never while another one is being made or sent. */
export function waitForTurn<T>(job: () => Promise<T>): Promise<T> {
  return queue.add(job);
}

/**
 * `onSigned` keeps the transaction before it leaves, so that it is found again after a crash. If that
 * fails, nothing is sent.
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
      log.error('[zeltox] a signed transaction could not be kept', error);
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

/** Gives what stands in the way as a text. */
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
  // while the price is above our offer, this transaction waits, and all later ones wait for it
  const offer = (price * 5n) / 4n;
  const offered = offer < affordable ? offer : affordable;
  return signTransaction({ ...call, nonce, gasPrice: offered, gasLimit }, key);
}

/**
 * Gives why the network has not taken it. An answer that got lost says nothing about that: then the next
 * transaction waits until a node has this one, or until it is too late to know.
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
