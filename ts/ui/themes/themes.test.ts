/*
 * Compares results by position: both expected lists follow the order of `themesArray`, so
 * reordering that array makes them fail even if the functions still work.
 */
import { expect, test } from 'vitest';
import { findPrimaryColorId } from './tables/primary_colors';
import { getOppositeTheme, isThemeMismatched, themesArray } from './theme_ids';

test('finds the light or dark counterpart of each theme, and tells which themes match a dark desktop', () => {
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
