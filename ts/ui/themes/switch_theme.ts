/** Shows, changes and keeps the look of this window. Each page begins with `showLook`. */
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

/** The plain blue is hard to read on dark ground. */
const BLUE_ON_DARK = '#0A84FF';

export function showLook(look: Look): void {
  writeVariables(look);
  setCurrentLook(look);
}

/** All change at once, before the next frame. */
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
  /** Otherwise the theme's own accent comes back. */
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

/** The window does not wait for the database, and a choice that could not be saved still shows whole. */
async function changeLook(look: Look): Promise<void> {
  writeVariables(look);
  // screens that are told of the change may look into the settings
  const saving = getLookKeeper()?.save(look);
  setCurrentLook(look);
  await saving;
}

/** Returns true if somebody who follows the desktop can keep this theme. */
export async function fitsDesktop(theme: ThemeId): Promise<boolean> {
  const keeper = getLookKeeper();
  return keeper === undefined || !isThemeMismatched(theme, await keeper.prefersDark());
}

/** For people who follow the desktop. True when the theme has to change, which is then under way. */
export async function ensureThemeConsistency(): Promise<boolean> {
  const keeper = getLookKeeper();
  return keeper !== undefined && matchDesktop(await keeper.prefersDark());
}

export function matchDesktop(prefersDark: boolean): boolean {
  const theme = getTheme();
  if (!isThemeMismatched(theme, prefersDark)) return false;
  switchThemeTo({ theme: getOppositeTheme(theme), usePrimaryColor: true }).catch(error =>
    log.error('the theme of the desktop was not saved', error),
  );
  return true;
}
