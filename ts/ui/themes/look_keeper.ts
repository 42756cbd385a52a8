/**
 * Functions with which the themes read and save settings. The page of the main window sets them. The small
 * windows have none.
 */
import type { Look } from './current_theme';

interface LookKeeper {
  save(look: Look): Promise<void>;
  /** Resolves to true if the desktop has a dark theme. */
  prefersDark(): Promise<boolean>;
  readWallpaper(): unknown;
  saveWallpaper(id: string): Promise<void>;
}

let keeper: LookKeeper | undefined;

export const getLookKeeper = () => keeper;

export function setLookKeeper(newKeeper: LookKeeper): void {
  keeper = newKeeper;
}
