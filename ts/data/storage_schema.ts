/** Migrates the settings of older versions, in numbered steps. */
import { log } from '../util/logger';
import { SettingsKey } from './settings_key';

interface Settings {
  get<Value = unknown>(key: string): Value | undefined;
  put(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
}

export const STORAGE_VERSION_ITEM = 'storage_version';

const OLD_THEME_ITEM = 'theme-setting';
const DEFAULT_THEME = 'classic-dark';
const RENAMED_THEMES = new Map([
  ['light', 'classic-light'],
  ['dark', DEFAULT_THEME],
  ['android-dark', DEFAULT_THEME],
  ['android', DEFAULT_THEME],
  ['ios', DEFAULT_THEME],
]);

const REGISTRATION_DONE_ITEM = 'chromiumRegistrationDone';
/** Contains our account id. */
export const PRIMARY_DEVICE_ITEM = 'primaryDevicePubKey';

/** Older versions stored some settings here, in the page's web storage. */
const WEB_STORAGE_ENTRY = 'persist:root';
const FORMERLY_IN_WEB_STORAGE = [
  SettingsKey.audioAutoplay,
  SettingsKey.showRecoveryPhrasePrompt,
  SettingsKey.hideMessageRequests,
];

export async function updateStorageSchema(storage: Settings, version: number): Promise<void> {
  for (const [index, update] of [updateToStorageSchemaVersion1].entries()) {
    const target = index + 1;
    if (version >= target) continue;
    log.info(`updateToStorageSchemaVersion${target}: starting...`);
    await update(storage);
    await storage.put(STORAGE_VERSION_ITEM, target);
    log.info(`updateToStorageSchemaVersion${target}: success!`);
  }
}

async function updateToStorageSchemaVersion1(storage: Settings): Promise<void> {
  await moveTheme(storage);
  await setPrimaryDevice(storage);
  await moveFromWebStorage(storage);
}

/**
 * Moves the theme from its old item to the current one. If a later step fails, this runs again at the next
 * start. It must then keep the theme that it has moved.
 */
async function moveTheme({ get, put, remove }: Settings): Promise<void> {
  const oldTheme = get(OLD_THEME_ITEM);
  if (typeof oldTheme === 'string' && oldTheme !== '') {
    await put(SettingsKey.settingsTheme, RENAMED_THEMES.get(oldTheme) ?? oldTheme);
    await remove(OLD_THEME_ITEM);
  } else if (!get(SettingsKey.settingsTheme)) {
    await put(SettingsKey.settingsTheme, DEFAULT_THEME);
  }
}

async function setPrimaryDevice({ get, put }: Settings): Promise<void> {
  // The item exists if the registration was finished. Its value may be an empty text, so compare with
  // undefined.
  if (get(REGISTRATION_DONE_ITEM) === undefined || get(PRIMARY_DEVICE_ITEM)) return;
  await put(PRIMARY_DEVICE_ITEM, get<string>(SettingsKey.numberId)?.split('.')[0]);
}

async function moveFromWebStorage({ put }: Settings): Promise<void> {
  const text = globalThis.localStorage?.getItem(WEB_STORAGE_ENTRY);
  if (!text) {
    log.info(`no ${WEB_STORAGE_ENTRY} in the web storage`);
    return;
  }
  const settings = readFormerSettings(text);
  for (const key of FORMERLY_IN_WEB_STORAGE) {
    const value = settings[key];
    if (typeof value !== 'boolean') continue;
    log.info(`moving ${key}: ${value}`);
    await put(key, value);
  }
  localStorage.removeItem(WEB_STORAGE_ENTRY);
}

/** Reads the settings from the JSON text in `userConfig`. Returns an empty record if the entry is invalid. */
function readFormerSettings(text: string): Record<string, unknown> {
  try {
    const root = JSON.parse(text);
    const settings = typeof root?.userConfig === 'string' ? JSON.parse(root.userConfig) : {};
    if (typeof settings === 'object' && settings !== null) return settings;
    log.warn(`${WEB_STORAGE_ENTRY}: userConfig is no record`);
  } catch (error) {
    log.error(`${WEB_STORAGE_ENTRY} cannot be read`, error);
  }
  return {};
}
