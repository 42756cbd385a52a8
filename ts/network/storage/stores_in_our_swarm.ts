/**
 * A message that reaches our swarm just after everything there was deleted would stay on the network. So
 * the deletion holds all stores back: it waits for those under way, and later ones wait for `admitStores`.
 */
const underWay = new Set<Promise<unknown>>();
let pause: { end: Promise<void>; finish: () => void } | undefined;

/** Runs the store, or waits with it while stores are held back. */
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

/** Resolves when no store is under way any more. */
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
