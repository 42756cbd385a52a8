/**
 * Constants that many modules share. Those that depend on the run profile or the deployment are getters,
 * because a page may load this module before its start record exists.
 */

import { isTestIntegration } from './env_vars';

const SECONDS = 1000;
const MINUTES = 60 * SECONDS;
const HOURS = 60 * MINUTES;
const DAYS = 24 * HOURS;
const WEEKS = 7 * DAYS;

/** Units of time in milliseconds. */
export const DURATION = { SECONDS, MINUTES, HOURS, DAYS, WEEKS };

export const DURATION_SECONDS = {
  SECONDS: SECONDS / 1000,
  MINUTES: MINUTES / 1000,
  HOURS: HOURS / 1000,
  DAYS: DAYS / 1000,
  WEEKS: WEEKS / 1000,
};

/** Units of file sizes in bytes. */
export const FILESIZE = { KB: 1024, MB: 1024 ** 2, GB: 1024 ** 3 };

/** How long service nodes keep what we store there, in milliseconds. */
export const TTL_DEFAULT = {
  TYPING_MESSAGE: 20 * SECONDS,
  CALL_MESSAGE: 5 * MINUTES,
  CONTENT_MESSAGE: 14 * DAYS,
  CONFIG_MESSAGE: 30 * DAYS,
};

/** The pause between two polls of a swarm. It depends on how recently the conversation was active. */
export const SWARM_POLLING_TIMEOUT = {
  get ACTIVE() {
    return isTestIntegration() ? SECONDS : 5 * SECONDS;
  },
  get MEDIUM_ACTIVE() {
    return isTestIntegration() ? SECONDS : MINUTES;
  },
  get INACTIVE() {
    return isTestIntegration() ? SECONDS : 2 * MINUTES;
  },
};

/** Protocols in the form of `URL.protocol`. */
export const PROTOCOLS = { HTTP: 'http:', HTTPS: 'https:' };

/** The limits of the zoom in percent, and the name of its setting. */
export const ZOOM_FACTOR = {
  SETTING: 'zoom-factor-setting',
  STEP: 10,
  MIN: 50,
  MAX: 200,
  DEFAULT: 100,
};

export const CONVERSATION = {
  DEFAULT_MEDIA_FETCH_COUNT: 50,
  DEFAULT_DOCUMENTS_FETCH_COUNT: 100,
  DEFAULT_MESSAGE_FETCH_COUNT: 30,
  MAX_MESSAGE_FETCH_COUNT: 1000,
  /** In seconds. */
  MAX_VOICE_MESSAGE_DURATION: 300,
  MAX_CONVO_UNREAD_COUNT: 999,
  MAX_GLOBAL_UNREAD_COUNT: 99,
  /** Stands for an unknown time at which we joined a group. Screens show no date for it. */
  LAST_JOINED_FALLBACK_TIMESTAMP: 1,
  MAX_MESSAGE_MAX_LINES_BEFORE_READ_MORE: 25,
  MAX_SHORTENED_NAME_LENGTH: 10,
};

/** The file server's limit: ten million bytes, not ten mebibytes. */
export const MAX_ATTACHMENT_FILESIZE_BYTES = 10_000_000;

export const VALIDATION = { CLOSED_GROUP_SIZE_LIMIT: 100 };

/**
 * Shown until the user has sent reactions. Without the variation selector, the heart would be shown as text.
 */
export const DEFAULT_RECENT_REACTS = ['👍', '\u2764\uFE0F', '😂', '😮', '😢', '🙏'];

/** How many different reactions a message shows. If there are more, the user can unfold the rest. */
export const REACT_LIMIT = 6;

export const UPDATER_INTERVAL_MS = 10 * MINUTES;

/** In milliseconds. */
export const ONBOARDING_TIMES = {
  RECOVERY_TIMEOUT: 15 * SECONDS,
  RECOVERY_FINISHING: 300,
  RECOVERY_FINISHED: 200,
};

export const PASSWORD_LENGTH = { MIN_PASSWORD_LEN: 6, MAX_PASSWORD_LEN: 256 };
