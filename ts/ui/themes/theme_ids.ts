export const themesArray = ['classic-light', 'classic-dark', 'ocean-light', 'ocean-dark'] as const;
export type ThemeId = (typeof themesArray)[number];

export function isThemeId(text: unknown): text is ThemeId {
  return themesArray.some(theme => theme === text);
}

export const checkDarkTheme = (theme?: string) => theme?.includes('dark') ?? false;
const checkLightTheme = (theme?: string) => theme?.includes('light') ?? false;

/** Returns the theme of the same family that is light instead of dark, or dark instead of light. */
export function getOppositeTheme(theme: ThemeId): ThemeId {
  return (
    checkDarkTheme(theme) ? theme.replace('dark', 'light') : theme.replace('light', 'dark')
  ) as ThemeId;
}

export function isThemeMismatched(theme: ThemeId, prefersDark: boolean): boolean {
  return prefersDark ? checkLightTheme(theme) : checkDarkTheme(theme);
}
