/** Tables and limits for stored messages that this version cannot read yet. */
export const UNSUPPORTED_MESSAGE_TABLE = 'unsupported_message';
export const UNSUPPORTED_MESSAGE_STATS_TABLE = 'unsupported_message_stats';

/**
 * For the size limit, each row counts this many bytes more than its data. Never change the value, because the
 * triggers of existing databases contain it.
 */
export const UNSUPPORTED_MESSAGE_ROW_OVERHEAD_BYTES = 256;

export const UNSUPPORTED_MESSAGE_MAX_RETAINED_BYTES = 256 * 1024 * 1024;
export const UNSUPPORTED_MESSAGE_MAX_NEWER_FORMAT_ROWS = 10_000;
export const UNSUPPORTED_MESSAGE_EVICTION_BATCH_SIZE = 100;
export const UNSUPPORTED_MESSAGE_REPLAY_PAGE_SIZE = 50;
