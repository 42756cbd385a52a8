/**
 * The flags of the main window's page. Its two records are plain and changeable: the debug menu
 * writes into them, so a flag is read when it is needed and never kept. Other windows have none.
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

/** The records become the page's globals themselves, not copies of them. */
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

/** For screens, which read a flag anew each time they render. */
export const getFeatureFlagMemo = getFeatureFlag;
export const getDataFeatureFlagMemo = getDataFeatureFlag;

/** Flags for debugging change nothing that a user could be told about, so they do not count. */
export function isVessaFeatureFlag(name: string): name is BooleanFeatureFlag {
  return !name.startsWith('debug') && hasFlag(page.vessaBooleanFeatureFlags, name);
}

export function isVessaDataFeatureFlag(name: string): name is DataFeatureFlag {
  return !name.startsWith('debug') && hasFlag(page.vessaDataFeatureFlags, name);
}

function hasFlag<Flags extends object>(flags: Flags | undefined, name: string): flags is Flags {
  return flags !== undefined && Object.hasOwn(flags, name);
}
