/** Measures onion requests to a local network, which runs in another process. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { joinNetwork } from '../devnet/join';
import { initData } from '../ts/data/data_init';
import { saveTestAccount } from '../ts/data/testing/test_account';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import { BatchRequests } from '../ts/network/storage/batch_requests';
import { NetworkTime } from '../ts/network/storage/network_time';
import { StoreUserMessageSubRequest } from '../ts/network/storage/sub_requests/store';
import { connectHttp } from '../ts/network/testing/connect_http';
import type { StartRecord } from '../ts/shared/contract';
import { type MainProcess, setMainProcess } from '../ts/shared/main_process';
import { setStartRecord } from '../ts/shared/start_record';
import {
  defaultBooleanFeatureFlags,
  defaultDataFeatureFlags,
} from '../ts/util/default_feature_flags';
import { installFeatureFlags, setFeatureFlag } from '../ts/util/feature_flags';
import { answerJobs, runFromTable } from '../ts/webworker/worker_jobs';
import { utilJobs } from '../ts/webworker/workers/browser/util/util_jobs';
import { findMedian, measureMedian, measureMs } from './measure';
import type { Row } from './row';

const ACCOUNT = `05${'1f'.repeat(32)}` as const;
const MESSAGE_BYTES = 1000;
/**
 * The number of requests of each kind in `compare`, which therefore runs twice as many rounds.
 */
const ROUNDS = 200;
const REQUESTS = 2000;
const AT_ONCE = 20;

/**
 * Joins the network, prepares this process as its client, and measures single requests before the
 * parallel ones, so that the load of the latter doesn't disturb the former.
 */
export async function benchNetwork(): Promise<Row[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-bench-'));
  const { deployment, leave, ended } = await joinNetwork({ folder, lingerSeconds: 0 });
  const closeHttp = await startPage(deployment as StartRecord['deployment']);
  try {
    // Stores 20 messages without using their time, so that first-time costs such as connecting
    // don't count.
    await measureMedian(ROUNDS / 10, storeMessage);
    const [onion, direct] = await compare();
    const perSecond = await countPerSecond();
    return [
      {
        what: 'store a message through three hops',
        ours: `${onion.toFixed(1)} ms`,
        beside: `${direct.toFixed(1)} ms (directly to the node)`,
        ratio: onion / direct,
        aim: 5,
      },
      {
        what: `store ${REQUESTS} messages, ${AT_ONCE} at a time`,
        ours: `${perSecond.toFixed()} a second`,
        beside: '',
      },
    ];
  } finally {
    // Leaves the network first, then waits for its end and for the connection to close. The folder
    // is removed last, because it was given to the network and may be in use until then.
    leave();
    await Promise.all([closeHttp(), ended]);
    rmSync(folder, { recursive: true });
  }
}

/** Prepares this process like a page, but without a database and with the worker in the same thread. */
async function startPage(deployment: StartRecord['deployment']): Promise<() => Promise<void>> {
  // The start record, the flags and the main process are set before `initData` and the account, so
  // that code which reads them finds them in place.
  setStartRecord({ deployment } as StartRecord);
  installFeatureFlags(defaultBooleanFeatureFlags, defaultDataFeatureFlags);
  // Stands in for the database: reading operations find nothing, and all others succeed without
  // storing anything.
  const answerSql = async (_name: string, _id: number, operation: string) =>
    operation.startsWith('get') ? [] : undefined;
  setMainProcess({ call: answerSql, notify() {} } as unknown as MainProcess);
  initData();
  await saveTestAccount();
  // This channel takes the place of a worker: jobs sent to `port1` arrive at `port2`, where
  // `utilJobs` answers them.
  const { port1, port2 } = new MessageChannel();
  answerJobs(port2, { run: runFromTable(utilJobs) });
  // A constructor that returns an object makes `new` yield that object, so `new Worker()` gives
  // `port1`. Every such call shares this one port.
  const WorkerInThread = class {
    constructor() {
      // biome-ignore lint/correctness/noConstructorReturn: callers only use the worker as a port
      return port1;
    }
  };
  Object.assign(globalThis, { Worker: WorkerInThread });
  const closeHttp = await connectHttp(deployment);
  return async () => {
    port1.close();
    await closeHttp();
  };
}

/**
 * Sends one message with new random content and the current network time. All measurements use
 * this function, and the feature flag alone decides which way the request takes.
 */
async function storeMessage(): Promise<void> {
  await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [
      new StoreUserMessageSubRequest({
        destination: ACCOUNT,
        plainTextBuffer: null,
        dbMessageIdentifier: null,
        createdAtNetworkTimestamp: NetworkTime.now(),
        encryptedData: crypto.getRandomValues(new Uint8Array(MESSAGE_BYTES)),
        ttlMs: 60_000,
        getNow: NetworkTime.now,
      }),
    ],
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(ACCOUNT),
    associatedWith: ACCOUNT,
    method: 'sequence',
    timeoutMs: 10_000,
  });
}

/**
 * Returns the median times of requests through onion paths and of direct ones. Alternates between the two
 * kinds, so that other work of the machine slows down both.
 */
async function compare(): Promise<[onion: number, direct: number]> {
  const times: [number[], number[]] = [[], []];
  // Even rounds go through onion paths into `times[0]`, odd ones directly into `times[1]`: 400
  // rounds give 200 times of each. The flag has to be set before the clock starts.
  for (let round = 0; round < 2 * ROUNDS; round++) {
    const isDirect = round % 2;
    setFeatureFlag('disableOnionRequests', isDirect === 1);
    times[isDirect].push(await measureMs(storeMessage));
  }
  // The last round was a direct one, so the flag must be reset for `countPerSecond` to measure
  // onion requests.
  setFeatureFlag('disableOnionRequests', false);
  return [findMedian(times[0]), findMedian(times[1])];
}

/**
 * Twenty loops share the counter `left`. Nothing is awaited between its check and its decrease, so
 * each message is taken by one loop and exactly 2000 are stored. A loop starts its next request as
 * soon as its last one is done, which keeps up to 20 under way.
 */
async function countPerSecond(): Promise<number> {
  let left = REQUESTS;
  const start = performance.now();
  const storeOn = async () => {
    while (left-- > 0) await storeMessage();
  };
  await Promise.all(Array.from({ length: AT_ONCE }, storeOn));
  // The time is in milliseconds, hence the factor 1000: 2000 messages in 10,000 ms are 200 a
  // second.
  return (1000 * REQUESTS) / (performance.now() - start);
}
