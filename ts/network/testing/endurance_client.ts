/**
 * One of the clients of the endurance test, started as `endurance_client.ts FOLDER NUMBER`.
 *
 * It sends messages to all clients, and meanwhile retrieves those that it receives. When all clients have
 * sent theirs, it retrieves the rest and writes a report.
 */
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { collectGarbage } from '../../../runtime/testing/collect_garbage';
import { makeTestAccount } from '../../data/testing/test_account';
import type { Deployment } from '../../shared/deployment';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { poll, timeout } from '../../util/promise';
import { retry } from '../../util/retry';
import { SnodePool } from '../nodes/snode_pool';
import { BatchRequests } from '../storage/batch_requests';
import { NetworkTime } from '../storage/network_time';
import { SnodeAPIRetrieve } from '../storage/snode_api_retrieve';
import { StoreUserMessageSubRequest } from '../storage/sub_requests/store';
import { connectClient } from './connect_client';

export interface EndurancePlan {
  deployment: Deployment;
  clients: number;
  /** How many requests one client makes: half of them store, half retrieve. */
  requests: number;
}

export interface EnduranceReport {
  /** Messages that nodes have accepted, with the number of their recipient. */
  sent: Array<{ to: number; hash: string }>;
  received: string[];
  failed: { stores: number; retrieves: number };
  /** How many requests never ended. */
  open: number;
  /** The memory in use, in megabytes: first after a quarter of the requests, then at the end. */
  memory: number[];
}

const AT_ONCE = 8;
/** Enough attempts to continue until the failing nodes work again. */
const RETRIES = { name: 'request', retries: 4, minTimeout: 50 };
/**
 * A request that takes longer counts as one that never ends. All attempts of a request together take less.
 */
const GIVEN_UP = 2 * DURATION.MINUTES;

const [folder, ownNumber] = process.argv.slice(2);
const plan: EndurancePlan = JSON.parse(readFileSync(path.join(folder, 'plan.json'), 'utf8'));
const numbers = Array.from({ length: plan.clients }, (_, index) => index + 1);
const accounts = await Promise.all(numbers.map(makeTestAccount));
const client = await connectClient(plan.deployment, Number(ownNumber));
const report: EnduranceReport = {
  sent: [],
  received: [],
  failed: { stores: 0, retrieves: 0 },
  open: 0,
  memory: [],
};

for (const share of [0.25, 0.75]) {
  await sendAndRead((plan.requests / 2) * share);
  report.memory.push(measureMemory());
}
writeReport('sent');
await poll(
  finish => {
    if (numbers.every(number => existsSync(path.join(folder, `sent-${number}.json`)))) finish();
  },
  { timeoutMs: 10 * DURATION.MINUTES },
);
while (await readNew());
writeReport('done');
await client.stop();

async function sendAndRead(count: number): Promise<void> {
  let started = 0;
  const work = async () => {
    while (started++ < count) await send();
  };
  const read = async () => {
    for (let reads = 0; reads < count; reads++) await readNew();
  };
  await Promise.all([read(), ...Array.from({ length: AT_ONCE }, work)]);
}

async function send(): Promise<void> {
  const to = 1 + Math.floor(Math.random() * plan.clients);
  const destination = accounts[to - 1].accountId as PubkeyType;
  const request = new StoreUserMessageSubRequest({
    destination,
    encryptedData: crypto.getRandomValues(new Uint8Array(1000)),
    ttlMs: DURATION.DAYS,
    plainTextBuffer: null,
    dbMessageIdentifier: null,
    createdAtNetworkTimestamp: NetworkTime.now(),
    getNow: NetworkTime.now,
  });
  const results = await tryUntilAnswered('stores', async () =>
    BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: [request],
      targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
      associatedWith: destination,
      method: 'sequence',
      timeoutMs: 10 * DURATION.SECONDS,
    }),
  );
  if (results) report.sent.push({ to, hash: results[0].body.hash as string });
}

/** Retrieves our new messages. Returns true if there were any. */
async function readNew(): Promise<boolean> {
  const us = client.accountId;
  const results = await tryUntilAnswered('retrieves', async () =>
    SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
      await SnodePool.getNodeFromSwarmOrThrow(us),
      us,
      [{ namespace: 0, lastHash: report.received.at(-1) ?? null }],
      us,
      null,
      false,
    ),
  );
  const hashes = results?.[0].messages.messages?.map(({ hash }) => hash) ?? [];
  report.received.push(...hashes);
  return !results || hashes.length > 0;
}

async function tryUntilAnswered<T>(
  kind: keyof EnduranceReport['failed'],
  attempt: () => Promise<T>,
): Promise<T | undefined> {
  report.open++;
  const answer = retry(attempt, RETRIES).finally(() => {
    report.open--;
  });
  try {
    return await timeout(answer, GIVEN_UP);
  } catch {
    report.failed[kind]++;
    return undefined;
  }
}

function measureMemory(): number {
  collectGarbage();
  return Math.round(process.memoryUsage().heapUsed / 1e6);
}

/** Renames a finished file, so that readers never see half of it. */
function writeReport(name: string): void {
  const file = path.join(folder, `${name}-${ownNumber}.json`);
  writeFileSync(`${file}.new`, JSON.stringify(report));
  renameSync(`${file}.new`, file);
}
