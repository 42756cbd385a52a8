/**
 * Reads environment variables, in the main process, in workers and in pages. Pages get a copy of them from
 * the main process.
 */
interface World {
  process?: { env?: Record<string, string | undefined>; platform?: string };
  startRecord?: { env: Record<string, string | undefined>; platform: string };
}

const world = globalThis as World;

/** Returns an environment variable, or undefined if it is missing or empty. */
export function readEnvironment(name: string): string | undefined {
  return (world.process?.env ?? world.startRecord?.env)?.[name] || undefined;
}

/** Returns the system's name as in `process.platform`. */
export function getPlatform(): string | undefined {
  return world.startRecord?.platform ?? world.process?.platform;
}
