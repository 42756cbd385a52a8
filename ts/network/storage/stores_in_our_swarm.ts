/**
 * Keeps the application from storing anything in our swarm while everything there is being deleted, because
 * it could survive the deletion. `holdStoresBack` waits for running requests, and later ones wait for
 * `admitStores`.
 */
const underWay = new Set<Promise<unknown>>();
let pause: { end: Promise<void>; finish: () => void } | undefined;

/**
 * Runs `store`, which stores something in our swarm. If `holdStoresBack` was called, first waits until
 * `admitStores` is called.
 */
export async function storeInOurSwarm<Result>(store: () => Promise<Result>): Promise<Result> {
  while (pause) await pause.end;
  const storing = store();
  underWay.add(storing);
  try {
    return await storing;
  } finally {
    underWay.delete(storing);
  }
}

/**
 * Delays new requests that store something in our swarm until `admitStores` is called. Resolves when the
 * running requests have ended.
 */
export async function holdStoresBack(): Promise<void> {
  if (!pause) {
    let finish = () => {};
    const end = new Promise<void>(resolve => {
      finish = resolve;
    });
    pause = { end, finish };
  }
  await Promise.allSettled(underWay);
}

export function admitStores(): void {
  pause?.finish();
  pause = undefined;
}
