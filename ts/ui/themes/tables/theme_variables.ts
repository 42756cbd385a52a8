/**
 * The style variables that differ between themes. Each has values for single themes, for all dark or light
 * ones, for a family such as "ocean", or for all `others`.
 */
import { hexColorToRGB } from '../../colours';
import { COLORS, THEMES } from './colours';

/**
 * These keys are in camel case, unlike the hyphenated texts of `ThemeId`, so an id such as
 * "classic-dark" can't be used as a key without conversion.
 */
export type ThemeKey = 'classicDark' | 'classicLight' | 'oceanDark' | 'oceanLight';
/**
 * All keys are optional, so the compiler accepts an entry that leaves a theme without a value.
 * Each entry has to cover the four themes itself: `light`, `classicDark` and `oceanDark` together
 * do, because `light` stands for both light themes.
 */
export type ThemeVariable = Partial<
  Record<ThemeKey | 'dark' | 'light' | 'classic' | 'ocean' | 'others' | 'all', string>
>;

type Palettes = typeof THEMES;
/**
 * Gives the colour names of one palette. Each palette is looked at by itself, because a name need
 * not exist in all of them: this table takes COLOR7 from the ocean palettes only.
 */
type ColorOf<Name extends keyof Palettes> = keyof Palettes[Name];
/** The colours for classic dark, classic light, ocean dark and ocean light. */
type ColorsOfEach = [
  ColorOf<'CLASSIC_DARK'>,
  ColorOf<'CLASSIC_LIGHT'>,
  ColorOf<'OCEAN_DARK'>,
  ColorOf<'OCEAN_LIGHT'>,
];

const { CLASSIC_DARK, CLASSIC_LIGHT, OCEAN_DARK, OCEAN_LIGHT } = THEMES;
/**
 * These texts are references, not colours. The browser resolves them, so an entry made of them
 * follows a later change of the variable, while a palette colour is fixed once the table is built.
 */
const PRIMARY = 'var(--primary-color)';
/**
 * Don't use this in the entry for `--text-primary-color` itself: a custom property that refers to
 * itself is invalid in CSS. The same goes for the two backgrounds below.
 */
const TEXT = 'var(--text-primary-color)';
const BACKGROUND = 'var(--background-primary-color)';
const SECONDARY_BACKGROUND = 'var(--background-secondary-color)';
const WHITE = 'var(--white-color)';
const TRANSPARENT = 'var(--transparent-color)';
/** On light backgrounds, the accent colour has too little contrast, so use the text colour. */
const ACCENT_OR_TEXT = { dark: PRIMARY, light: TEXT };

/**
 * The table is built while the module loads, and it calls helpers that stand below it. That works
 * because function declarations are hoisted; as `const` arrow functions they would not be
 * initialised yet. `satisfies` checks the entries but keeps the exact variable names in the type.
 * `--primary-color`, `--white-color`, `--black-color` and `--transparent-color` have no entry
 * here, so entries that refer to them depend on their being set separately.
 */
export const allThemes = {
  '--danger-color': sameInEach('DANGER'),
  '--warning-color': sameInEach('WARNING'),
  '--disabled-color': sameInEach('DISABLED'),

  '--background-primary-color': inEach('COLOR1', 'COLOR6', 'COLOR1', 'COLOR7'),
  '--background-secondary-color': inEach('COLOR0', 'COLOR5', 'COLOR2', 'COLOR6'),
  '--background-tertiary-color': inEach('COLOR2', 'COLOR4', 'COLOR3', 'COLOR5'),

  '--text-primary-color': inEach('COLOR6', 'COLOR0', 'COLOR7', 'COLOR1'),
  '--text-secondary-color': inEach('COLOR5', 'COLOR1', 'COLOR5', 'COLOR2'),
  '--text-selection-color': translucentInEach('0.5', 'COLOR6', 'COLOR0', 'COLOR7', 'COLOR1'),

  '--borders-color': inEach('COLOR3', 'COLOR3', 'COLOR4', 'COLOR3'),

  '--message-bubble-outgoing-background-color': { all: PRIMARY },
  '--message-bubble-incoming-background-color': inEach('COLOR2', 'COLOR4', 'COLOR4', 'COLOR4'),
  '--message-bubble-outgoing-text-color': {
    light: TEXT,
    classicDark: BACKGROUND,
    oceanDark: 'var(--black-color)',
  },
  '--message-bubble-incoming-text-color': { all: TEXT },

  '--menu-button-background-hover-color': ACCENT_OR_TEXT,
  '--menu-button-icon-color': ACCENT_OR_TEXT,
  '--menu-button-icon-hover-color': {
    dark: TEXT,
    classicLight: WHITE,
    oceanLight: OCEAN_LIGHT.COLOR5,
  },
  '--menu-button-border-color': ACCENT_OR_TEXT,
  '--menu-button-border-hover-color': ACCENT_OR_TEXT,

  '--chat-buttons-background-color': inEach('COLOR2', 'COLOR4', 'COLOR2', 'COLOR5'),
  '--chat-buttons-background-hover-color': inEach('COLOR3', 'COLOR3', 'COLOR4', 'COLOR3'),
  '--chat-buttons-icon-color': { oceanDark: OCEAN_DARK.COLOR7, others: TEXT },

  '--button-outline-background-color': { all: TRANSPARENT },
  '--button-outline-background-hover-color': { all: TEXT },
  '--button-outline-text-color': { all: TEXT },
  '--button-outline-text-hover-color': {
    classicDark: 'var(--black-color)',
    classicLight: CLASSIC_LIGHT.COLOR6,
    oceanDark: OCEAN_DARK.COLOR1,
    oceanLight: OCEAN_LIGHT.COLOR7,
  },
  '--button-outline-border-color': { all: TEXT },
  '--button-outline-border-hover-color': { all: TEXT },
  '--button-solid-background-hover-color': { all: TRANSPARENT },
  '--button-solid-text-hover-color': { all: TEXT },
  '--button-simple-text-color': { all: TEXT },
  '--button-icon-background-color': { all: TRANSPARENT },
  '--button-icon-stroke-hover-color': { all: TEXT },
  '--button-icon-stroke-selected-color': { all: TEXT },

  '--accent-icon-background-color': {
    classicLight: WHITE,
    others: 'color-mix(in srgb, var(--primary-color) 10%, transparent)',
  },
  '--accent-icon-fill-color': ACCENT_OR_TEXT,

  '--conversation-tab-background-color': { classicLight: WHITE, others: BACKGROUND },
  '--conversation-tab-background-hover-color': inEach('COLOR3', 'COLOR4', 'COLOR3', 'COLOR5'),
  '--conversation-tab-background-selected-color': inEach('COLOR3', 'COLOR4', 'COLOR3', 'COLOR5'),
  '--conversation-tab-background-unread-color': {
    classicDark: CLASSIC_DARK.COLOR2,
    classicLight: BACKGROUND,
    oceanDark: OCEAN_DARK.COLOR2,
    oceanLight: SECONDARY_BACKGROUND,
  },
  '--conversation-tab-text-selected-color': { all: TEXT },
  '--conversation-tab-text-unread-color': { all: TEXT },

  '--search-bar-background-color': {
    classic: SECONDARY_BACKGROUND,
    oceanDark: OCEAN_DARK.COLOR3,
    oceanLight: OCEAN_LIGHT.COLOR5,
  },

  '--scroll-bar-track-color': scrollBar('0.10'),
  '--scroll-bar-track-hover-color': scrollBar('0.20'),
  '--scroll-bar-thumb-color': scrollBar('0.20'),
  '--scroll-bar-thumb-hover-color': scrollBar('1.0'),

  '--toggle-switch-ball-shadow-color': { all: 'rgba(0, 0, 0, 0.15)' },
  '--toggle-switch-off-border-color': { dark: WHITE, light: 'var(--borders-color)' },

  '--emoji-reaction-bar-background-color': {
    classicDark: CLASSIC_DARK.COLOR2,
    classicLight: CLASSIC_LIGHT.COLOR4,
    oceanDark: SECONDARY_BACKGROUND,
    oceanLight: BACKGROUND,
  },
  '--emoji-reaction-bar-icon-background-color': {
    classicDark: SECONDARY_BACKGROUND,
    classicLight: BACKGROUND,
    oceanDark: BACKGROUND,
    oceanLight: SECONDARY_BACKGROUND,
  },

  '--modal-background-color': { dark: 'rgba(0, 0, 0, 0.5)', light: 'rgba(0, 0, 0, 0.2)' },
  '--modal-background-content-color': {
    classicDark: COLORS.NEARBLACK,
    classicLight: CLASSIC_LIGHT.COLOR6,
    oceanDark: SECONDARY_BACKGROUND,
    oceanLight: BACKGROUND,
  },
  '--modal-shadow-color': { dark: 'rgba(0, 0, 0, 1.0)', light: 'rgba(0, 0, 0, 0.25)' },
  '--modal-drop-shadow': {
    dark: '0px 0px 34px 0px var(--modal-shadow-color)',
    light: '0px 0px 40px 0px var(--modal-shadow-color)',
  },
  '--button-drop-shadow': { dark: 'none', light: '0px 1px 12px 0px var(--modal-shadow-color)' },

  '--toast-background-color': { oceanDark: SECONDARY_BACKGROUND, others: BACKGROUND },

  '--vessa-logo-text-light-filter': { dark: 'none', light: 'brightness(0) saturate(100%)' },
  '--vessa-logo-text-current-filter': { all: 'var(--vessa-logo-text-light-filter)' },

  '--suggestions-background-color': {
    classicDark: CLASSIC_DARK.COLOR2,
    others: SECONDARY_BACKGROUND,
  },
  '--suggestions-background-hover-color': inEach('COLOR3', 'COLOR4', 'COLOR4', 'COLOR4'),

  '--input-text-color': { all: TEXT },

  '--call-buttons-background-color': inEach('COLOR3', 'COLOR3', 'COLOR4', 'COLOR4'),
  '--call-buttons-background-hover-color': sameInEach('COLOR4'),
  '--call-buttons-background-disabled-color': inEach('COLOR2', 'COLOR5', 'COLOR3', 'COLOR5'),
  '--call-buttons-action-background-color': {
    classicDark: WHITE,
    classicLight: CLASSIC_LIGHT.COLOR4,
    oceanDark: WHITE,
    oceanLight: OCEAN_LIGHT.COLOR4,
  },
  '--call-buttons-action-background-hover-color': {
    dark: 'rgba(255, 255, 255, 0.87)',
    classicLight: CLASSIC_LIGHT.COLOR3,
    oceanLight: OCEAN_LIGHT.COLOR5,
  },
  '--call-buttons-icon-color': { oceanDark: OCEAN_DARK.COLOR7, others: TEXT },
  '--call-buttons-icon-disabled-color': {
    light: 'var(--disabled-color)',
    classicDark: TEXT,
    oceanDark: WHITE,
  },

  '--file-dropzone-border-color': ACCENT_OR_TEXT,
  /** Only the RGB values, for use in `rgba()`. */
  '--vessa-recording-pulse-color': mapValues(sameInEach('DANGER'), hexColorToRGB),
  '--renderer-span-primary-color': ACCENT_OR_TEXT,
} satisfies Record<string, ThemeVariable>;

/**
 * Looks up each name in the palette at the same position, so the order of the arguments decides
 * which theme gets which colour. For example, `inEach('COLOR1', 'COLOR6', 'COLOR1', 'COLOR7')`
 * reads COLOR6 from classic light and COLOR7 from ocean light. Swapped arguments still compile if
 * both palettes have both names, and the themes then get the wrong colours.
 */
function inEach(...[classicDark, classicLight, oceanDark, oceanLight]: ColorsOfEach) {
  return {
    classicDark: CLASSIC_DARK[classicDark],
    classicLight: CLASSIC_LIGHT[classicLight],
    oceanDark: OCEAN_DARK[oceanDark],
    oceanLight: OCEAN_LIGHT[oceanLight],
  };
}

/**
 * The name is the same for the four themes, but the colour may differ, as each palette supplies
 * its own. The parameter has the type of classic dark alone, so the call below compiles only while
 * the other three palettes have all of its names too.
 */
function sameInEach(color: ColorOf<'CLASSIC_DARK'>) {
  return inEach(color, color, color, color);
}

/**
 * Returns translucent colours for the four themes. `alpha` is a text, so that "0.10" keeps its last digit.
 */
function translucentInEach(alpha: string, ...colors: ColorsOfEach) {
  // The alpha follows a comma, and CSS doesn't allow commas and spaces to be mixed as separators
  // in `rgba()`, so the converted colour must have commas between its numbers. The conversion
  // needs a palette colour; a `var()` text has no digits to convert.
  return mapValues(inEach(...colors), color => `rgba(${hexColorToRGB(color)}, ${alpha})`);
}

function scrollBar(alpha: string) {
  // These are the same names as in `--text-secondary-color`, but written out again, so a change
  // there has to be repeated here if the scroll bars should keep matching that text.
  return translucentInEach(alpha, 'COLOR5', 'COLOR1', 'COLOR5', 'COLOR2');
}

/**
 * Returns a new object and leaves `values` as it is. `change` receives the value without its key,
 * so it can't treat one theme differently from another.
 */
function mapValues(values: Record<ThemeKey, string>, change: (value: string) => string) {
  // `Object.fromEntries` loses the exact key names in its type. The cast is correct because the
  // callback passes each key on unchanged.
  return Object.fromEntries(
    Object.entries(values).map(([key, value]) => [key, change(value)]),
  ) as Record<ThemeKey, string>;
}
