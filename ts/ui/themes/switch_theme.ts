/** Applies, changes and saves the theme of this window. Each page calls `showLook` at its start. */
import { log } from '../../util/logger';
import { applyZeltoLook } from '../look/zelto_look';
import { buildThemeColors } from './build_theme_colors';
import { getPrimaryColor, getTheme, type Look, setCurrentLook } from './current_theme';
import { getLookKeeper } from './look_keeper';
import { convertThemeStateToName, THEMES } from './tables/colours';
import { findPrimaryColorId, getPrimaryColors, type PrimaryColorId } from './tables/primary_colors';
import { THEME_GLOBALS } from './tables/theme_globals';
import {
  checkDarkTheme,
  getOppositeTheme,
  isThemeId,
  isThemeMismatched,
  type ThemeId,
} from './theme_ids';
import { setThemeValues } from './variables';

/** The normal blue is hard to read on a dark background. */
const BLUE_ON_DARK = '#0A84FF';

export function showLook(look: Look): void {
  writeVariables(look);
  setCurrentLook(look);
}

/** Writes all variables together, so that they change in the same frame. */
function writeVariables({ theme, primaryColor }: Look): void {
  const accent = getPrimaryColors().find(({ id }) => id === primaryColor)!.color;
  const isDark = checkDarkTheme(theme);
  setThemeValues({
    ...THEME_GLOBALS,
    ...buildThemeColors(theme),
    '--primary-color': isDark && primaryColor === 'blue' ? BLUE_ON_DARK : accent,
  });
  applyZeltoLook(isDark);
  document.documentElement.dataset.theme = theme;
}

interface ThemeSwitch {
  theme: string;
  /** Keeps the chosen primary colour. Otherwise the theme's default is used. */
  usePrimaryColor?: boolean;
}

export async function switchThemeTo({ theme, usePrimaryColor }: ThemeSwitch): Promise<void> {
  if (!isThemeId(theme)) {
    log.warn(`Unsupported theme: ${theme}`);
    return;
  }
  const ownColor = findPrimaryColorId(THEMES[convertThemeStateToName(theme)].PRIMARY);
  const primaryColor = (!usePrimaryColor && ownColor) || getPrimaryColor();
  await changeLook({ theme, primaryColor });
}

export async function switchPrimaryColorTo(primaryColor: PrimaryColorId): Promise<void> {
  await changeLook({ theme: getTheme(), primaryColor });
}

/** Applies the theme at once, then waits until it is saved. If saving fails, rejects, but keeps the theme. */
async function changeLook(look: Look): Promise<void> {
  writeVariables(look);
  // Start saving before the components are notified, because they may read the settings.
  const saving = getLookKeeper()?.save(look);
  setCurrentLook(look);
  await saving;
}

/** Returns true if the theme matches the desktop's dark or light colours. */
export async function fitsDesktop(theme: ThemeId): Promise<boolean> {
  const keeper = getLookKeeper();
  return keeper === undefined || !isThemeMismatched(theme, await keeper.prefersDark());
}

/**
 * Switches between the light and the dark theme to match the desktop. Returns true if the theme had to be
 * changed. Call it only if the user's theme follows the desktop.
 */
export async function ensureThemeConsistency(): Promise<boolean> {
  const keeper = getLookKeeper();
  return keeper !== undefined && matchDesktop(await keeper.prefersDark());
}

export function matchDesktop(prefersDark: boolean): boolean {
  const theme = getTheme();
  if (!isThemeMismatched(theme, prefersDark)) return false;
  switchThemeTo({ theme: getOppositeTheme(theme), usePrimaryColor: true }).catch(error =>
    log.error('could not save the theme of the desktop', error),
  );
  return true;
}
