/** The store of messages that this version cannot read yet: its tables and its limits. */
export const UNSUPPORTED_MESSAGE_TABLE = 'unsupported_message';
export const UNSUPPORTED_MESSAGE_STATS_TABLE = 'unsupported_message_stats';

/** Counted for every row on top of its data. Stands in the triggers of existing files: never change it. */
export const UNSUPPORTED_MESSAGE_ROW_OVERHEAD_BYTES = 256;

export const UNSUPPORTED_MESSAGE_MAX_RETAINED_BYTES = 256 * 1024 * 1024;
export const UNSUPPORTED_MESSAGE_MAX_NEWER_FORMAT_ROWS = 10_000;
export const UNSUPPORTED_MESSAGE_EVICTION_BATCH_SIZE = 100;
export const UNSUPPORTED_MESSAGE_REPLAY_PAGE_SIZE = 50;
