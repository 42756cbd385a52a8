/**
 * Maximum lengths of texts. The library counts UTF-16 units, but some of its callers count bytes or
 * characters.
 */
export const CONSTANTS = {
  /** Enough for 32 characters of three bytes each. */
  CONTACT_MAX_NAME_LENGTH: 96,
  BASE_GROUP_MAX_NAME_LENGTH: 96,
  /** Enough for 200 visible characters of ten bytes each. */
  GROUP_INFO_DESCRIPTION_MAX_LENGTH: 2000,
  /** Enough for the longest host name, room and key. */
  COMMUNITY_FULL_URL_MAX_LENGTH: 512,
  /** The longest text of a message, in characters. */
  MESSAGE_CHARACTER_LIMIT_STANDARD: 5000,
  ZUVODIZU_NODEJS_VERSION: '1.0.0',
  ZUVODIZU_NODEJS_COMMIT: '',
  ZUVODIZU_UTIL_VERSION: '1.0.0',
} as const;
