/** The current theme of this window, for the few components that need more than the style variables. */
import { createSharedState } from '../shared_state';
import type { PrimaryColorId } from './tables/primary_colors';
import { checkDarkTheme, type ThemeId } from './theme_ids';

export interface Look {
  theme: ThemeId;
  primaryColor: PrimaryColorId;
}

const look = createSharedState<Look>({ theme: 'classic-light', primaryColor: 'blue' });

export const getTheme = () => look.get().theme;
export const getPrimaryColor = () => look.get().primaryColor;

/** Stores the theme and notifies the components. Doesn't change the style variables; `showLook` does both. */
export const setCurrentLook = look.set;

export const useTheme = () => look.useValue().theme;
export const useIsDarkTheme = () => checkDarkTheme(useTheme());
export const usePrimaryColor = () => look.useValue().primaryColor;
