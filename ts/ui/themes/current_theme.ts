/** The current theme of this window, for the few components that need more than the style variables. */
import { useSyncExternalStore } from 'react';
import type { PrimaryColorId } from './tables/primary_colors';
import { checkDarkTheme, type ThemeId } from './theme_ids';

export interface Look {
  theme: ThemeId;
  primaryColor: PrimaryColorId;
}

let current: Look = { theme: 'classic-light', primaryColor: 'blue' };
const listeners = new Set<() => void>();

export const getTheme = () => current.theme;
export const getPrimaryColor = () => current.primaryColor;

/** Stores the theme and notifies the components. Doesn't change the style variables; `showLook` does both. */
export function setCurrentLook(look: Look): void {
  current = look;
  for (const listener of listeners) listener();
}

export const useTheme = () => useSyncExternalStore(subscribe, getTheme);
export const useIsDarkTheme = () => checkDarkTheme(useTheme());
export const usePrimaryColor = () => useSyncExternalStore(subscribe, getPrimaryColor);

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
