import { expect, test } from 'vitest';
import { buildThemeColors } from './build_theme_colors';
import { findPrimaryColorId } from './tables/primary_colors';
import { getOppositeTheme, isThemeMismatched, type ThemeId, themesArray } from './theme_ids';

test.each<[ThemeId, string, string]>([
  // by theme, with a text that is no number
  ['classic-dark', '--scroll-bar-track-color', 'rgba(152, 152, 157, 0.10)'],
  ['ocean-light', '--vessa-recording-pulse-color', '255, 59, 48'],
  // by darkness beside single themes
  ['ocean-light', '--message-bubble-outgoing-text-color', 'var(--text-primary-color)'],
  ['ocean-dark', '--message-bubble-outgoing-text-color', 'var(--black-color)'],
  ['ocean-light', '--menu-button-icon-hover-color', '#E7F3F4'],
  // by family
  ['classic-dark', '--search-bar-background-color', 'var(--background-secondary-color)'],
  ['ocean-dark', '--search-bar-background-color', '#2B2D40'],
  // one against the others
  ['ocean-dark', '--toast-background-color', 'var(--background-secondary-color)'],
  ['classic-light', '--toast-background-color', 'var(--background-primary-color)'],
])('%s has %s as %s', (theme, name, value) => {
  expect(buildThemeColors(theme)).toHaveProperty([name], value);
});

test('a theme turns into the other of its family, and fits one kind of desktop', () => {
  expect(themesArray.map(getOppositeTheme)).toEqual([
    'classic-dark',
    'classic-light',
    'ocean-dark',
    'ocean-light',
  ]);
  expect(themesArray.map(theme => isThemeMismatched(theme, true))).toEqual([
    true,
    false,
    true,
    false,
  ]);
  expect(findPrimaryColorId('#FF9C8E')).toBe('red');
});
