/*
 * Compares our lookup with mmdb-lib on the same file, for generated addresses.
 */
import { readFileSync } from 'node:fs';
import { Reader } from 'mmdb-lib';
import { expect, test } from 'vitest';
import { findCountryFile } from '../../../node/channels/data_files';
import { openCountryDatabase } from './country_database';

test('finds the same country for each IP address as another library', () => {
  const file = readFileSync(findCountryFile());
  const findCountryCode = openCountryDatabase(file);
  expect(findCountryCode('8.8.8.8')).toBe('US');
  expect(findCountryCode('127.0.0.1')).toBeUndefined();

  const reference = new Reader(file);
  let number = 1;
  for (let count = 0; count < 2000; count += 1) {
    // The fixed start gives the same addresses on each run, so a failure can be repeated.
    number = (number * 48_271) % 2_147_483_647;
    // Doubling spreads the 31-bit number over 32 bits, so the first part can exceed 127. The first
    // address is 0.1.121.30.
    const ip = [24, 16, 8, 0].map(shift => ((number * 2) >>> shift) & 255).join('.');
    expect(findCountryCode(ip), ip).toBe(
      (reference.get(ip) as { country_code?: string } | null)?.country_code,
    );
  }
});
