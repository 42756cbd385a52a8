import { Data } from '../data/data';
import { Storage } from '../data/storage';
import { loadNoConversations } from '../messaging/conversations/load_conversations';
import { ConvoHub } from '../messaging/conversations/registry';
import { rememberNewZeltoline, storedZeltoline } from '../network/account_service/stored_sign_in';
import { SnodePool } from '../network/nodes/snode_pool';
import { ZOOM_FACTOR } from '../util/constants';
import { log } from '../util/logger';
import { UtilitiesActions } from '../webworker/wrappers/static_wrappers';

/**
 * Deletes an incomplete account from the database and from memory. Keeps the zoom, which the user may have
 * chosen already, and the Zeltoline, with which the user can log in if the application is closed now.
 */
export async function resetRegistration(): Promise<void> {
  const zoom = Storage.get(ZOOM_FACTOR.SETTING);
  const zeltoline = storedZeltoline();
  await Data.removeAll();
  Storage.reset();
  await Storage.fetch();
  if (zoom !== undefined) await Storage.put(ZOOM_FACTOR.SETTING, zoom);
  if (zeltoline) await rememberNewZeltoline(zeltoline);
  await UtilitiesActions.freeAllWrappers();
  ConvoHub.use().reset();
  await loadNoConversations();
  // The stored list of service nodes was deleted too. Fetch it again if the one in memory is too short.
  SnodePool.getSnodePoolFromDBOrFetchFromSeed().catch(error =>
    log.warn('[onboarding] could not fetch the list of nodes', error),
  );
}

/** Runs `setUp` with an empty database. Empties the database again if `setUp` fails. */
export async function setUpFromNothing<Result>(setUp: () => Promise<Result>): Promise<Result> {
  await resetRegistration();
  try {
    return await setUp();
  } catch (error) {
    await resetRegistration().catch(failure =>
      log.error('[onboarding] could not delete an incomplete account', failure),
    );
    throw error;
  }
}
