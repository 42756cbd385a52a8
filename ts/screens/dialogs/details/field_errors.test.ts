/*
 * Checks the limits of names and descriptions at their edges, with texts whose numbers of bytes
 * and of visible characters differ. The expected errors are English sentences, so the localization
 * has to be set up before the first case runs.
 */
import { beforeAll, expect, test } from 'vitest';
import { setupI18n } from '../../../localization/i18n';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';
import { getDescriptionError, getNameError } from './field_errors';

/**
 * The group names below are built from the contact limit, so these cases hold only while both name
 * limits are equal. The limit must also be even: "é" takes two bytes, so half as many of them fill
 * it exactly, and the "!" is one byte too many.
 */
const { CONTACT_MAX_NAME_LENGTH: MOST } = ZUVODIZU_CONSTANTS;
/**
 * One visible character made of four emoji of 4 bytes and three joiners of 3 bytes, 25 bytes in
 * all. 100 of them stay below 200 characters but take 2500 bytes, so that case tests the byte
 * limit.
 */
const FAMILY = '👨‍👩‍👧‍👦';

beforeAll(() => setupI18n({ crowdinLocale: 'en' }));

test.each([
  ['profile', ' \n', 'Please enter a display name'],
  ['community', '', 'Please enter a community name'],
  ['group', 'é'.repeat(MOST / 2), ''],
  ['group', `${'é'.repeat(MOST / 2)}!`, 'Please enter a shorter group name'],
] as const)(
  'rejects the name of a %s only if it is empty or has too many bytes: %j',
  (part, name, error) => {
    expect(getNameError(part, name)).toBe(error);
  },
);

// 201 thumbs take only 804 bytes, fewer than the 1250 bytes of the 50 families that are accepted,
// so it is the character limit that rejects them.
test.each([
  ['community', '👍'.repeat(200), ''],
  ['community', '👍'.repeat(201), 'Please enter a shorter community description'],
  ['group', `${FAMILY.repeat(50)}`, ''],
  ['group', FAMILY.repeat(100), 'Please enter a shorter group description'],
  ['profile', 'x'.repeat(9000), ''],
] as const)(
  'rejects the description of a %s only if it has too many visible characters or too many bytes',
  (part, text, error) => {
    expect(getDescriptionError(part, text)).toBe(error);
  },
);
