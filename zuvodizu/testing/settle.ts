import type { Random } from './random';

const TWO_HOURS = 7_200_000;

interface Device {
  readAll(): void;
  /** Pushes all changes. Returns true if there were any. */
  pushAll(): boolean;
}

/** Lets all devices poll and push until there is nothing left to push. */
export function settle(world: { random: Random; now: number }, devices: readonly Device[]): void {
  for (let round = 0; round < 12; round++) {
    world.now += TWO_HOURS;
    let isQuiet = true;
    for (const device of world.random.shuffle(devices)) {
      device.readAll();
      isQuiet = !device.pushAll() && isQuiet;
    }
    if (isQuiet) return;
  }
  throw new Error('they never stop pushing');
}
