import { Data } from '../data/data';
import { Storage } from '../data/storage';
import { ConvoHub } from '../messaging/conversations/registry';
import { SnodePool } from '../network/nodes/snode_pool';
import { log } from '../util/logger';
import { UtilitiesActions } from '../webworker/wrappers/static_wrappers';

/** Wipes whatever a half-made account has left, on the disk and in memory. */
export async function resetRegistration(): Promise<void> {
  await Data.removeAll();
  Storage.reset();
  await Storage.fetch();
  await UtilitiesActions.freeAllWrappers();
  ConvoHub.use().reset();
  // there are none, and they can be looked up again
  await ConvoHub.use().load(async () => []);
  // the stored list of nodes is gone too; the one in memory stays in use
  SnodePool.getSnodePoolFromDBOrFetchFromSeed().catch(error =>
    log.warn('[onboarding] the list of nodes could not be filled', error),
  );
}

/** Begins with an empty database, and leaves one behind if it fails. */
export async function setUpFromNothing<Result>(setUp: () => Promise<Result>): Promise<Result> {
  await resetRegistration();
  try {
    return await setUp();
  } catch (error) {
    await resetRegistration().catch(failure =>
      log.error('[onboarding] a half-made account could not be wiped', failure),
    );
    throw error;
  }
}
