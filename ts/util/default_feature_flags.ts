/** Feature flags for developers and automated runs, set by environment variables. */

import { isTestIntegration, isTestNet } from './env_vars';
import { readEnvironment } from './environment';
import { log } from './logger';

/** Any non-empty value turns a flag on, even "0" and "false". */
const isSet = (variable: string) => readEnvironment(variable) !== undefined;

/**
 * Must stand above `defaultDataFeatureFlags`, which reads it while the module loads.
 */
export const defaultAvatarPickerColor = '#0000ff';

/** The debug menu lists the flags in this order. */
export const defaultBooleanFeatureFlags = {
  replaceLocalizedStringsWithKeys: false,
  useClosedGroupV2QAButtons: isSet('GROUPV2_QA_BUTTONS'),
  disableOnionRequests: false,
  disableImageProcessor: isSet('VESSA_DISABLE_IMAGE_PROCESSOR'),
  disableLocalAttachmentEncryption: isSet('VESSA_DISABLE_LOCAL_ATTACHMENT_ENCRYPTION'),
  canToggleGiphy: isSet('VESSA_CAN_TOGGLE_GIPHY'),
  useTestNet: isTestNet() || isTestIntegration(),
  debugInputCommands: isSet('VESSA_DEBUG'),
  alwaysShowRemainingChars: false,
  showPopoverAnchors: isSet('VESSA_SHOW_POPOVER_ANCHORS'),
  fsTTL30s: isSet('FILE_SERVER_TTL_30S'),
  debugLogging: isSet('VESSA_DEBUG'),
  debugZuvodizuDumps: isSet('VESSA_DEBUG_ZUVODIZU_DUMPS'),
  debugBuiltSnodeRequests: isSet('VESSA_DEBUG_BUILT_SNODE_REQUEST'),
  debugSwarmPolling: isSet('VESSA_DEBUG_SWARM_POLLING'),
  debugServerRequests: isSet('VESSA_DEBUG_SERVER_REQUESTS'),
  debugNonSnodeRequests: isSet('VESSA_DEBUG_NON_SNODE_REQUESTS'),
  debugOnionRequests: false,
  debugOnionPaths: isSet('VESSA_DEBUG_ONION_PATHS'),
  debugSnodePool: isSet('VESSA_DEBUG_SNODE_POOL'),
  debugInsecureNodeFetch: isSet('VESSA_DEBUG_INSECURE_NODE_FETCH'),
  debugOnlineState: isSet('VESSA_DEBUG_ONLINE_STATE'),
  debugForceSeedNodeFailure: isSet('VESSA_DEBUG_FORCE_SEED_NODE_FAILURE'),
  debugKeyboardShortcuts: isSet('VESSA_DEBUG_KEYBOARD_SHORTCUTS'),
  debugFocusScope: isSet('VESSA_DEBUG_FOCUS_SCOPE'),
  debugFocusTrap: isSet('VESSA_DEBUG_FOCUS_TRAP'),
};

/**
 * Derived from the object above, so a new flag needs an entry only there.
 */
export type BooleanFeatureFlags = typeof defaultBooleanFeatureFlags;

/**
 * Flags that carry a value. In each of them, null means that nothing is set.
 */
export interface DataFeatureFlags {
  /**
   * From 1 to 10 if it comes from the environment.
   */
  mockNetworkPageNodeCount: number | null;
  fakeAvatarPickerColor: string | null;
  /**
   * Surrounding spaces are removed, and a text of nothing but spaces counts as null.
   */
  fakeAvatarPickerFile: string | null;
  /**
   * Taken from the environment as it stands, without trimming.
   */
  useLocalDevNet: string | null;
}

/**
 * Filled once, while the module loads. Later changes to the environment have no effect on it, so a
 * test has to load the module again.
 */
export const defaultDataFeatureFlags: DataFeatureFlags = {
  mockNetworkPageNodeCount: getMockNetworkPageNodeCount(),
  fakeAvatarPickerColor: defaultAvatarPickerColor,
  fakeAvatarPickerFile: readEnvironment('VESSA_FAKE_AVATAR_PICKER_FILE')?.trim() || null,
  useLocalDevNet: readEnvironment('LOCAL_DEVNET_SEED_URL') ?? null,
};

/**
 * Returns null without a log entry if the variable is missing or empty, and logs an error for a
 * value that is out of range or no number.
 */
function getMockNetworkPageNodeCount(): number | null {
  const text = readEnvironment('VESSA_MOCK_NETWORK_PAGE_NODE_COUNT');
  if (text === undefined) return null;
  // Reads only the digits at the start: "3 nodes" gives 3, and "2.9" gives 2.
  const count = Number.parseInt(text, 10);
  // A text without leading digits gives NaN, which fails both comparisons. So "x" ends in the
  // error below, just like "0" and "11".
  if (count >= 1 && count <= 10) return count;
  log.error(`getMockNetworkPageNodeCount: Value is invalid for mock node count: ${count}`);
  return null;
}
