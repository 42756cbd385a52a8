import type { StartRecord } from './contract';
import type { Deployment } from './deployment';

/**
 * What is known from the first line on. Several modules read it while they load, so a page sets it
 * in the first module that it imports, and the main process before it opens a window. A worker has
 * none.
 */
interface World {
  startRecord?: StartRecord;
}

const world = globalThis as World;

export function getStartRecord(): StartRecord | undefined {
  return world.startRecord;
}

export function setStartRecord(record: StartRecord | undefined): void {
  world.startRecord = record;
}

export function getDeployment(): Deployment | undefined {
  return world.startRecord?.deployment;
}
