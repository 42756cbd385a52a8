/**
 * What the environment says, for code that must not know where it runs: the main process and the
 * workers beside it have the system's own, a page has the copy in its start record.
 */
interface World {
  process?: { env?: Record<string, string | undefined>; platform?: string };
  startRecord?: { env: Record<string, string | undefined>; platform: string };
}

const world = globalThis as World;

/** An empty variable is a missing one. */
export function readEnvironment(name: string): string | undefined {
  return (world.process?.env ?? world.startRecord?.env)?.[name] || undefined;
}

/** As Node.js names the systems; a page of a running application knows it from the start record. */
export function getPlatform(): string | undefined {
  return world.startRecord?.platform ?? world.process?.platform;
}
