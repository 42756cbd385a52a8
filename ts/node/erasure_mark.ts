/**
 * A file that exists while the user's data is being deleted. If it exists at a start, the deletion was
 * interrupted and is finished, since incomplete data may keep the application from starting.
 */
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { log } from '../util/logger';

const locate = (configDir: string) => join(configDir, 'erasure-unfinished');

export const isErasureUnfinished = (configDir: string) => existsSync(locate(configDir));

/** A full disk is no reason not to erase. */
export function beginErasure(configDir: string): void {
  try {
    writeFileSync(locate(configDir), '');
  } catch (error) {
    log.warn('an erasure begins without its mark:', error);
  }
}

export const endErasure = (configDir: string) => rmSync(locate(configDir), { force: true });
