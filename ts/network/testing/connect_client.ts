/** Starts a complete client with its own account in this process, on a network that is already running. */
import config from '../../../config/default.json';
import { type ConnectedDatabase, connectDatabase } from '../../data/testing/connect_database';
import { saveTestAccount } from '../../data/testing/test_account';
import type { StartRecord } from '../../shared/contract';
import type { Deployment } from '../../shared/deployment';
import { getStartRecord, setStartRecord } from '../../shared/start_record';
import { installNodeWorkers } from '../../webworker/testing/node_workers';
import { networkTimings } from '../network_timings';
import { connectHttp } from './connect_http';

/**
 * A connected client. Its owner must call `stop`, which also removes the database.
 */
export interface Client {
  accountId: string;
  database: ConnectedDatabase;
  stop(): Promise<void>;
}

/** A local network answers quickly, so time-outs can be short. */
const shortTimings: typeof networkTimings = {
  seedTimeout: 1000,
  guardTestTimeout: 1000,
  nodeRequestTimeout: 2000,
  retrieveTimeout: 10_000,
  fileTimeout: 30_000,
  pictureTimeout: 45_000,
  batchTimeout: 2000,
  pathBuildPatience: 20_000,
  offlinePatience: 1000,
  actionPatience: 10_000,
  groupPatience: 10_000,
  seedRetryPause: 10,
  pathBuildRetryPause: 10,
  poolRefreshRetryPause: 10,
  swarmRetryPause: 10,
  serverRetryPause: 10,
  serverOutagePause: 10,
  communityJoinPause: 1000,
};

/**
 * The certificates are required because `connectHttp` makes its TLS profiles from them. Any other
 * setting may be left out and then comes from `default.json`.
 */
type KnownDeployment = Partial<Deployment> & Pick<Deployment, 'SEED_CERTIFICATES'>;

export async function connectClient(
  deployment: KnownDeployment,
  accountNumber?: number,
  folder?: string,
): Promise<Client> {
  // These three start together, but the account is saved only after all of them are ready.
  const [database, stopWorkers, closeHttp] = await Promise.all([
    connectDatabase(folder),
    installNodeWorkers(),
    connectTo(deployment),
  ]);
  const { accountId } = await saveTestAccount(accountNumber);
  return {
    accountId,
    database,
    async stop() {
      // HTTP closes first, while the database and the workers still exist for code that is
      // handling a last answer.
      await closeHttp();
      await Promise.all([database.remove(), stopWorkers()]);
    },
  };
}

/** Connects only the HTTP client and the settings. Returns a function that disconnects. */
export function connectTo(deployment: KnownDeployment): Promise<() => Promise<void>> {
  // Changes the shared object in place, so that modules which have already imported it see the
  // short times too. Disconnecting does not restore the old ones.
  Object.assign(networkTimings, shortTimings);
  const known = { ...config.deployment, ...deployment };
  // Keeps the other fields of the start record. The record is set before this function returns,
  // not only when its promise resolves.
  setStartRecord({ ...getStartRecord(), deployment: known } as StartRecord);
  return connectHttp(deployment);
}
