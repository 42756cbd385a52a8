/** Reads settings from the database for the main process. */
import { log } from '../../util/logger';
import { getItemById } from './calls/items';

const THEMES = ['classic-dark', 'classic-light', 'ocean-dark', 'ocean-light'];
const DEFAULT_THEME = 'classic-light';

export function getThemeFromDb(): string {
  const theme = getItemById('settingsTheme')?.value;
  if (typeof theme === 'string' && THEMES.includes(theme)) return theme;
  // A missing or empty setting gets the default without a warning.
  if (theme) log.warn(`[getThemeFromDb] unknown theme: ${theme}`);
  return DEFAULT_THEME;
}

export function isSpellCheckOn(): boolean {
  // Only a missing or null value counts as on. With `||`, a stored `false` would also turn into
  // `true`.
  return Boolean(getItemById('spell-check')?.value ?? true);
}
