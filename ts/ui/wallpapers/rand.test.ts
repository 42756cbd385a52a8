/*
 * Pins the first three draws of one seed to ten decimals, so a change to the generator's
 * arithmetic fails here.
 */
import { expect, test } from 'vitest';
import { Rand } from './rand';

test('Rand returns the same numbers for a seed on every computer, so that the wallpaper looks the same', () => {
  const rand = new Rand(28_282);
  const draws = [rand.next(), rand.next(), rand.next()];
  expect(draws.map(draw => draw.toFixed(10))).toEqual([
    '0.4304536718',
    '0.4930441540',
    '0.0419980893',
  ]);
});
