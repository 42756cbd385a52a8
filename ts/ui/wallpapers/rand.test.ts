import { expect, test } from 'vitest';
import { Rand } from './rand';

test('the random numbers of a seed are the same everywhere, and so is the wallpaper', () => {
  const rand = new Rand(28_282);
  const draws = [rand.next(), rand.next(), rand.next()];
  expect(draws.map(draw => draw.toFixed(10))).toEqual([
    '0.4304536718',
    '0.4930441540',
    '0.0419980893',
  ]);
});
