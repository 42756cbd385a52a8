/** Text lengths count UTF-16 units, the most generous way that any caller measures them. */
export const CONSTANTS = {
  /** 32 letters of three bytes each. */
  CONTACT_MAX_NAME_LENGTH: 96,
  BASE_GROUP_MAX_NAME_LENGTH: 96,
  /** 200 visible characters of ten bytes. */
  GROUP_INFO_DESCRIPTION_MAX_LENGTH: 2000,
  /** The longest host name, room and key. */
  COMMUNITY_FULL_URL_MAX_LENGTH: 512,
  /** At most 20,000 bytes. */
  MESSAGE_CHARACTER_LIMIT_STANDARD: 5000,
  ZUVODIZU_NODEJS_VERSION: '1.0.0',
  ZUVODIZU_NODEJS_COMMIT: '',
  ZUVODIZU_UTIL_VERSION: '1.0.0',
} as const;
