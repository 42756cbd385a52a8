/**
 * The feature flags of the main window. The debug menu changes them while the application runs, so read a
 * flag on each use. Other windows have none.
 */
import type { BooleanFeatureFlags, DataFeatureFlags } from './default_feature_flags';

declare global {
  interface Window {
    vessaBooleanFeatureFlags?: BooleanFeatureFlags;
    vessaDataFeatureFlags?: DataFeatureFlags;
  }
}

const page = globalThis as Pick<Window, 'vessaBooleanFeatureFlags' | 'vessaDataFeatureFlags'>;

export type BooleanFeatureFlag = keyof BooleanFeatureFlags;
export type DataFeatureFlag = keyof DataFeatureFlags;

/** Stores these objects in global variables, without copying them. */
export function installFeatureFlags(booleans: BooleanFeatureFlags, data: DataFeatureFlags): void {
  page.vessaBooleanFeatureFlags = booleans;
  page.vessaDataFeatureFlags = data;
}

export function getFeatureFlag(name: BooleanFeatureFlag): boolean {
  return hasFlag(page.vessaBooleanFeatureFlags, name) && page.vessaBooleanFeatureFlags[name];
}

export function setFeatureFlag(name: BooleanFeatureFlag, value: boolean): void {
  if (hasFlag(page.vessaBooleanFeatureFlags, name)) {
    page.vessaBooleanFeatureFlags[name] = value;
  }
}

export function getDataFeatureFlag<Name extends DataFeatureFlag>(
  name: Name,
): DataFeatureFlags[Name] | null {
  return hasFlag(page.vessaDataFeatureFlags, name)
    ? (page.vessaDataFeatureFlags[name] ?? null)
    : null;
}

export function setDataFeatureFlag<Name extends DataFeatureFlag>(
  name: Name,
  value: DataFeatureFlags[Name],
): void {
  if (hasFlag(page.vessaDataFeatureFlags, name)) {
    page.vessaDataFeatureFlags[name] = value;
  }
}

/**
 * The same functions under the names that React components use. A changed flag takes effect only at the next
 * render.
 */
export const getFeatureFlagMemo = getFeatureFlag;
export const getDataFeatureFlagMemo = getDataFeatureFlag;

/**
 * Returns true for the names of feature flags. Returns false for debug flags, since they change nothing that
 * users see.
 */
export function isVessaFeatureFlag(name: string): name is BooleanFeatureFlag {
  return !name.startsWith('debug') && hasFlag(page.vessaBooleanFeatureFlags, name);
}

export function isVessaDataFeatureFlag(name: string): name is DataFeatureFlag {
  return !name.startsWith('debug') && hasFlag(page.vessaDataFeatureFlags, name);
}

function hasFlag<Flags extends object>(flags: Flags | undefined, name: string): flags is Flags {
  return flags !== undefined && Object.hasOwn(flags, name);
}
