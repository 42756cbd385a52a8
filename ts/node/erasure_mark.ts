/**
 * A file that exists while the user's data is being deleted. If it exists when the application starts, the
 * last deletion was interrupted, and the start completes it.
 */
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { log } from '../util/logger';

const locate = (configDir: string) => join(configDir, 'erasure-unfinished');

export const isErasureUnfinished = (configDir: string) => existsSync(locate(configDir));

/**
 * Creates the file that marks an unfinished deletion. Only logs errors, because the data must be deleted even
 * if the disk is full.
 */
export function beginErasure(configDir: string): void {
  try {
    writeFileSync(locate(configDir), '');
  } catch (error) {
    log.warn('the file that marks an unfinished deletion could not be created:', error);
  }
}

export const endErasure = (configDir: string) => rmSync(locate(configDir), { force: true });
