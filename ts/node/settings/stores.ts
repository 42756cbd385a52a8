/** The two small files of the main process; every other setting lives in the database. */
import { join } from 'node:path';
import { createJsonStore } from './json_store';
import { getUserDataPath } from './user_data_path';

export interface UserConfigValues {
  /** the random key of the database, in hex; it stays while a password is set */
  key: string;
  /** the database is keyed by the user's password */
  dbHasPassword: boolean;
  /**
   * The database may have either key: a change of the password has begun and not ended, or this file
   * was lost.
   */
  isPasswordChanging: boolean;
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

/** The database may have this key, or the user's password: the start has to try. */
export function salvageKey(text: string): Partial<UserConfigValues> {
  return { key: /"key": *"([0-9a-f]{64})"/.exec(text)?.[1], isPasswordChanging: true };
}

export const userConfig = createJsonStore<UserConfigValues>('user', locate('config.json'), {
  allowMalformedOnStartup: false,
  salvage: salvageKey,
});

export const ephemeralConfig = createJsonStore<{ window: WindowGeometry; saveFolder: string }>(
  'ephemeral',
  locate('ephemeral.json'),
  { allowMalformedOnStartup: true },
);
