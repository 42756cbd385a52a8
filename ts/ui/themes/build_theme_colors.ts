import { allThemes, type ThemeKey, type ThemeVariable } from './tables/theme_variables';
import { checkDarkTheme, type ThemeId } from './theme_ids';

const themeStateToKey: Record<ThemeId, ThemeKey> = {
  'classic-dark': 'classicDark',
  'classic-light': 'classicLight',
  'ocean-dark': 'oceanDark',
  'ocean-light': 'oceanLight',
};

/** Returns the values of the variables that differ between themes. */
export function buildThemeColors(theme: ThemeId): Record<keyof typeof allThemes, string> {
  const colors = Object.entries(allThemes).map(([name, variable]) => {
    const value = resolveThemeValue(variable, theme);
    const fault = validateCssValue(value, name);
    if (fault) throw new Error(`[Theme] CSS validation error: ${fault}`);
    return [name, value];
  });
  return Object.fromEntries(colors);
}

/**
 * Returns the value of a variable in a theme. A value for exactly this theme comes first, then one for all
 * dark or all light themes, then one for its family (classic or ocean), then the general one.
 */
function resolveThemeValue(variable: ThemeVariable, theme: ThemeId): string {
  const key = themeStateToKey[theme];
  const darkness = checkDarkTheme(theme) ? 'dark' : 'light';
  const family = theme.startsWith('classic') ? 'classic' : 'ocean';
  const value =
    variable[key] ?? variable[darkness] ?? variable[family] ?? variable.others ?? variable.all;
  if (value === undefined) throw new Error(`Unable to resolve theme value for theme: ${key}`);
  return value;
}

/**
 * Returns an error if brackets or quotes in the value are not closed, which would break all variables after
 * it.
 */
function validateCssValue(value: string, name: string): string | undefined {
  const count = (sign: string) => value.split(sign).length - 1;
  const [open, close] = [count('('), count(')')];
  if (open !== close) {
    return `Unbalanced parentheses (${open} open, ${close} close) in ${name}: "${value}"`;
  }
  if (count("'") % 2) return `Unbalanced single quotes in ${name}: "${value}"`;
  if (count('"') % 2) return `Unbalanced double quotes in ${name}: "${value}"`;
  return undefined;
}
