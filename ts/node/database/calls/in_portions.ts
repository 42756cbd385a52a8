import { setImmediate } from 'node:timers/promises';

/** Processes the items in portions, so that the main process can do other work in between. */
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
