import { log } from '../util/logger';
import { eraseUserData } from './erase_user_data';
import { beginErasure, endErasure } from './erasure_mark';
import { ephemeralConfig, userConfig } from './settings/stores';
import { getUserDataPath } from './settings/user_data_path';

/** Deletes all data and settings, so that the next start is like the first one. */
export function resetDevice(): void {
  beginErasure(getUserDataPath());
  // Delete the settings files through their stores. Otherwise the next change of a setting would write the
  // whole file again.
  userConfig.remove();
  ephemeralConfig.remove();
  eraseUserData(getUserDataPath());
}

/**
 * Finishes an interrupted deletion at the start. Tries only once, even if a file can't be deleted. Otherwise
 * a later start would delete the data of the next account.
 */
export function finishErasure(): void {
  log.warn('finishing the interrupted deletion of all data');
  try {
    resetDevice();
  } catch (error) {
    log.error('some data of the former account is still there', error);
  } finally {
    endErasure(getUserDataPath());
  }
}
