import type { StartRecord } from './contract';
import type { Deployment } from './deployment';

/**
 * Settings that are available before any other module loads. A page sets the record in its first module, and
 * the main process before it opens a window. Workers have none.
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
