/**
 * Changes the page's feature flags. These are plain objects without events, so each change also refreshes the
 * screens.
 */
import { ConvoHub } from '../../messaging/conversations/registry';
import { noteFlagChange } from '../../store/debug/slice';
import { dispatch } from '../../store/page_store';
import type { BooleanFeatureFlags, DataFeatureFlags } from '../../util/default_feature_flags';
import { isDebugMode } from '../../util/env_vars';
import {
  type BooleanFeatureFlag,
  type DataFeatureFlag,
  installFeatureFlags,
} from '../../util/feature_flags';
import { log } from '../../util/logger';

/** Flags that are only available in debug mode, with a hint to show after their label. */
const DEBUG_FEATURE_FLAGS: Array<{ flags: string[]; hint?: string }> = [
  { flags: ['showPopoverAnchors', 'debugInputCommands'], hint: 'Experimental' },
  { flags: ['useTestNet', 'useLocalDevNet', 'fsTTL30s'] },
  { flags: ['disableOnionRequests', 'replaceLocalizedStringsWithKeys'], hint: 'Untested' },
];

export type ForceUpdate = () => void;

export const getHint = (flag: string) =>
  DEBUG_FEATURE_FLAGS.find(({ flags }) => flags.includes(flag))?.hint;

const isProdAvailableFeatureFlag = (flag: string) =>
  !flag.startsWith('mock') && !DEBUG_FEATURE_FLAGS.some(({ flags }) => flags.includes(flag));

export const isFeatureFlagAvailable = (flag: string) =>
  isDebugMode() || isProdAvailableFeatureFlag(flag);

/** Turns "showPopoverAnchors" into "Show popover anchors". */
export function formatDefaultFlagName(flag: string): string {
  const words = flag.replace(/[A-Z]/g, letter => ` ${letter}`).toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/**
 * Switches a flag on or off. A missing flag counts as off: the developer may have pasted a dump without it.
 */
export function handleFeatureFlagToggle(flag: BooleanFeatureFlag, forceUpdate: ForceUpdate): void {
  const flags = window.vessaBooleanFeatureFlags;
  if (!flags) return;
  flags[flag] = !flags[flag];
  log.debug(`[debugMenu] toggled ${flag} to ${flags[flag]}`);
  forceUpdate();
  resetAllConversationUI();
}

export function handleFeatureFlagWithDataChange<Name extends DataFeatureFlag>(
  flag: Name,
  value: DataFeatureFlags[Name],
  forceUpdate: ForceUpdate,
): void {
  if (!window.vessaDataFeatureFlags) return;
  window.vessaDataFeatureFlags[flag] = value;
  forceUpdate();
  resetAllConversationUI();
}

export function dumpFeatureFlags(): string {
  const { vessaBooleanFeatureFlags, vessaDataFeatureFlags } = window;
  return JSON.stringify({ vessaBooleanFeatureFlags, vessaDataFeatureFlags }, null, 2);
}

/** Replaces all flags with those of a pasted dump. If the dump is invalid, throws and changes no flag. */
export function readFeatureFlags(dump: string, forceUpdate: ForceUpdate): void {
  const parsed: Record<string, unknown> = JSON.parse(dump);
  const names = Object.keys(parsed);
  if (names.join() !== 'vessaBooleanFeatureFlags,vessaDataFeatureFlags') {
    throw new Error(`Invalid keys in object: ${names}`);
  }
  for (const name of names) {
    if (typeof parsed[name] !== 'object' || !parsed[name] || Array.isArray(parsed[name])) {
      throw new Error(`${name} is not an object!`);
    }
  }
  installFeatureFlags(
    parsed.vessaBooleanFeatureFlags as BooleanFeatureFlags,
    parsed.vessaDataFeatureFlags as DataFeatureFlags,
  );
  forceUpdate();
  resetAllConversationUI();
}

/** Renders the screens again, since they read the flags only while rendering. */
function resetAllConversationUI(): void {
  dispatch(noteFlagChange());
  for (const convo of ConvoHub.use().getConversations()) convo.triggerUIRefresh();
}
