/** Ensures that only one process uses a user-data folder. */

import { claimSingleInstance, type SingleInstance } from '../../runtime';
import { log } from '../util/logger';
import { getUserDataPath } from './settings/user_data_path';

let claim: SingleInstance | null = null;

/**
 * Resolves to false if the application is already running. The running process then calls its own
 * `onSecondStart`.
 */
export async function becomeSingleInstance(onSecondStart: () => void): Promise<boolean> {
  log.info('making app single instance');
  claim = await claimSingleInstance({ folder: getUserDataPath(), onSecondStart });
  return claim !== null;
}

export async function releaseInstance(): Promise<void> {
  await claim?.release();
}
