/**
 * A file that exists from the first step of an erasure to its last: the next start finishes one that was
 * cut off. A part of the user's data would be of no use, and may keep the application from opening.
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
