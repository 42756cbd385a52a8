/*
 * Holds the palette as plain values: the accent colours, some fixed colours and one table of
 * colours for each theme. The tables refer to the accents by name, so a changed accent changes
 * everywhere at once.
 */
import type { ThemeId } from '../theme_ids';

/**
 * Each key must be the capitalised form of an id in `primary_colors.ts`, which looks colours up
 * that way. The values must differ from each other, because an id is also found by its colour.
 */
const PRIMARY = {
  GREEN: '#31F196',
  BLUE: '#007AFF',
  YELLOW: '#FAD657',
  PINK: '#FF95EF',
  PURPLE: '#C993FF',
  ORANGE: '#FCB159',
  RED: '#FF9C8E',
};

export const COLORS = {
  PRIMARY,
  /** The colours of the onion path's indicator. */
  PATH: { DEFAULT: PRIMARY.GREEN, CONNECTING: PRIMARY.ORANGE, ERROR: '#EA5545' },
  TRANSPARENT: 'transparent',
  WHITE: '#FFF',
  BLACK: '#000',
  NEARBLACK: '#0d0d0d',
  GREY: '#616161',
};

/** `COLOR0` and the following are the theme's greys or blues, roughly from dark to bright. */
export const THEMES = {
  CLASSIC_LIGHT: {
    PRIMARY: PRIMARY.BLUE,
    DANGER: '#FF3B30',
    WARNING: '#A64B00',
    DISABLED: '#A1A2A1',
    COLOR0: '#1C1C1E',
    COLOR1: '#6E6E73',
    COLOR2: '#8E8E93',
    COLOR3: '#E5E5EA',
    COLOR4: '#EFEFF4',
    COLOR5: '#F2F2F7',
    COLOR6: '#FFFFFF',
  },
  CLASSIC_DARK: {
    PRIMARY: PRIMARY.BLUE,
    DANGER: '#FF453A',
    WARNING: '#FCB159',
    DISABLED: '#6D6D6D',
    COLOR0: '#1C1C1E',
    COLOR1: '#000000',
    COLOR2: '#1C1C1E',
    COLOR3: '#2C2C2E',
    COLOR4: '#48484A',
    COLOR5: '#98989D',
    COLOR6: '#F5F5F7',
  },
  OCEAN_LIGHT: {
    PRIMARY: PRIMARY.BLUE,
    DANGER: '#FF3B30',
    WARNING: '#A64B00',
    DISABLED: '#A1A2A1',
    COLOR0: '#000000',
    COLOR1: '#19345D',
    COLOR2: '#6A6E90',
    COLOR3: '#5CAACC',
    COLOR4: '#B3EDF2',
    COLOR5: '#E7F3F4',
    COLOR6: '#ECFAFB',
    COLOR7: '#FCFFFF',
  },
  OCEAN_DARK: {
    PRIMARY: PRIMARY.BLUE,
    DANGER: '#FF453A',
    WARNING: '#FCB159',
    DISABLED: '#6D6D6D',
    COLOR0: '#000000',
    COLOR1: '#1A1C28',
    COLOR2: '#252735',
    COLOR3: '#2B2D40',
    COLOR4: '#3D4A5D',
    COLOR5: '#A6A9CE',
    COLOR6: '#5CAACC',
    COLOR7: '#FFFFFF',
  },
};

/**
 * Turns "classic-dark" into "CLASSIC_DARK". `replace` with a string changes only the first hyphen,
 * which is enough for ids with one. The cast isn't checked, so a new theme id needs a matching key
 * in `THEMES`.
 */
export function convertThemeStateToName(theme: ThemeId): keyof typeof THEMES {
  return theme.replace('-', '_').toUpperCase() as keyof typeof THEMES;
}
