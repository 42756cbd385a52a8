/** Formats an exported log. */
import type { LogLine } from '../../util/log_entry';
import { getLevelPrefix, isLogEntry, LogLevel, toLogLine } from '../../util/log_entry';
import { reallyJsonStringify } from '../../util/really_json_stringify';

interface FetchLogIpcData {
  logEntries: unknown[];
}

/**
 * Checks only that there is an array, also for null or undefined. The entries stay unknown and are
 * checked one by one in `formatLine`.
 */
function isFetchLogIpcData(data: unknown): data is FetchLogIpcData {
  return Array.isArray((data as Partial<FetchLogIpcData> | null)?.logEntries);
}

/** Formats log lines as text. `additionalData` describes the main window and follows after an empty line. */
export function getLogFromData(
  data: unknown,
  additionalData: unknown,
): { content: string; lineCount: number } {
  // Data of the wrong shape gives a single error line instead of an exception, so the export still
  // produces a text.
  const lines = isFetchLogIpcData(data)
    ? data.logEntries.map(formatLine)
    : [
        formatLine(
          toLogLine(LogLevel.Error, 'Invalid IPC data when fetching logs; dropping all logs'),
        ),
      ];
  const moreLines = Array.isArray(additionalData) ? additionalData.map(formatLine) : [];
  // The separating empty line is not counted: two entries and one additional line give four lines
  // of text, but a `lineCount` of 3.
  return {
    content: [...lines, ...(moreLines.length > 0 ? ['', ...moreLines] : [])].join('\n'),
    lineCount: lines.length + moreLines.length,
  };
}

function formatLine(item: unknown): string {
  const { level, time, msg } = tryParseLogEntry(item) ?? describeUnknown(item);
  return `${getLevelPrefix(level)} ${time} ${msg}`;
}

function tryParseLogEntry(item: unknown): LogLine | null {
  // Entries may be objects or JSON strings. Objects are checked as they are, only strings are
  // parsed.
  if (typeof item !== 'string') return isLogEntry(item) ? item : null;
  try {
    const parsed: unknown = JSON.parse(item);
    return isLogEntry(parsed) ? parsed : null;
  } catch {
    // Null, as for valid JSON that is no log entry, makes `formatLine` describe the item, so it is
    // not lost.
    return null;
  }
}

function describeUnknown(item: unknown): LogLine {
  const text = reallyJsonStringify(item);
  return toLogLine(
    LogLevel.Error,
    `Invalid IPC data when fetching logs. Here's what we could recover: ${text}`,
  );
}
