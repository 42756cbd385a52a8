/** The two settings files of the main process. All other settings are in the database. */
import { join } from 'node:path';
import { createJsonStore } from './json_store';
import { getUserDataPath } from './user_data_path';

export interface UserConfigValues {
  /**
   * The random key that encrypts the database while there is no password, in hex. It stays here when the user
   * sets a password, and is used again when the password is removed.
   */
  key: string;
  /** True if the user's password encrypts the database. */
  dbHasPassword: boolean;
  /**
   * True if it is unknown which key opens the database, because changing the password was interrupted or this
   * file was lost.
   */
  isPasswordChanging: boolean;
  /** True if this file was lost, and `key` is a new one that can't open the database. Only a password can. */
  isKeyLost: boolean;
  startInTray: boolean;
  opengroupPruning: boolean;
  mediaPermissions: boolean;
  callMediaPermissions: boolean;
  autoUpdate: boolean;
}

export interface WindowGeometry {
  maximized?: boolean;
  autoHideMenuBar?: boolean;
  fullscreen?: boolean;
  width?: number;
  height?: number;
  x?: number;
  y?: number;
}

const locate = (name: string) => join(getUserDataPath(), name);

/**
 * Finds the database key in a damaged settings file. We no longer know whether the user has set a password,
 * so the next start tries this key before it asks for one.
 */
export function salvageKey(text: string): Partial<UserConfigValues> {
  return { key: /"key": *"([0-9a-f]{64})"/.exec(text)?.[1], isPasswordChanging: true };
}

export const userConfig = createJsonStore<UserConfigValues>('user', locate('config.json'), {
  allowMalformedOnStartup: false,
  salvage: salvageKey,
});

interface EphemeralValues {
  window: WindowGeometry;
  saveFolder: string;
  /** The theme at the end of the last run. The window needs its colours before the database is open. */
  theme: string;
}

export const ephemeralConfig = createJsonStore<EphemeralValues>(
  'ephemeral',
  locate('ephemeral.json'),
  { allowMalformedOnStartup: true },
);
