/**
 * Functions that check a typed name or description. They return an error text for the user, or an empty text.
 */
import { tr } from '../../../localization/locale_tools';
import { countCharacters, trimWhitespace } from '../../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';

export type PartDetail = 'profile' | 'community' | 'group';

const NAME_ERRORS = {
  profile: ['displayNameErrorDescription', 'displayNameErrorDescriptionShorter'],
  community: ['communityNameEnterPlease', 'updateCommunityInformationEnterShorterName'],
  group: ['groupNameEnterPlease', 'groupNameEnterShorter'],
} as const;

const MOST_CHARACTERS = 200;

const encoder = new TextEncoder();

export function getNameError(part: PartDetail, name: string): string {
  const { CONTACT_MAX_NAME_LENGTH, BASE_GROUP_MAX_NAME_LENGTH } = ZUVODIZU_CONSTANTS;
  const mostBytes = part === 'profile' ? CONTACT_MAX_NAME_LENGTH : BASE_GROUP_MAX_NAME_LENGTH;
  const [whenEmpty, whenTooLong] = NAME_ERRORS[part];
  if (!trimWhitespace(name)) return tr(whenEmpty);
  return encoder.encode(name).length > mostBytes ? tr(whenTooLong) : '';
}

/**
 * Checks the length of a description. An emoji counts as one character, even if it has several code points.
 */
export function getDescriptionError(part: PartDetail, description: string): string {
  if (part === 'profile') return '';
  const isTooLong =
    encoder.encode(description).length > ZUVODIZU_CONSTANTS.GROUP_INFO_DESCRIPTION_MAX_LENGTH ||
    countCharacters(description) > MOST_CHARACTERS;
  if (!isTooLong) return '';
  return tr(
    part === 'community'
      ? 'updateCommunityInformationEnterShorterDescription'
      : 'updateGroupInformationEnterShorterDescription',
  );
}
