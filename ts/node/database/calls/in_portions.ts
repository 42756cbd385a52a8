import { setImmediate } from 'node:timers/promises';

/** Long work, with room between two portions for everything else that the main process does. */
export async function runInPortions<Item>(
  items: Item[],
  size: number,
  run: (portion: Item[]) => void,
): Promise<void> {
  for (let start = 0; start < items.length; start += size) {
    if (start > 0) await setImmediate();
    run(items.slice(start, start + size));
  }
}
