/** What the main window's page hands to the look. The small windows keep no choices. */
import type { Look } from './current_theme';

interface LookKeeper {
  save(look: Look): Promise<void>;
  /** Whether the desktop has dark colours. */
  prefersDark(): Promise<boolean>;
  readWallpaper(): unknown;
  saveWallpaper(id: string): Promise<void>;
}

let keeper: LookKeeper | undefined;

export const getLookKeeper = () => keeper;

export function setLookKeeper(newKeeper: LookKeeper): void {
  keeper = newKeeper;
}
