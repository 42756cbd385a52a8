/** Access to the settings, injected by the main window's page. The small windows have no keeper. */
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
