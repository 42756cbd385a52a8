/** Converts records for the database, which supports neither booleans nor `Long` objects. */
import { log } from '../util/logger';

type Members = Record<string, unknown>;

interface LongNumber {
  toNumber(): number;
}

/**
 * Replaces values that the database does not support, for example true by 1. Changes the given record and
 * returns it.
 */
export function cleanData<T extends object>(record: T): T {
  // Return bytes unchanged. There may be megabytes of them, so don't go through them one by one.
  if (ArrayBuffer.isView(record)) return record;
  const members = record as Members;
  for (const key of Object.keys(members)) {
    if (typeof members[key] === 'function') delete members[key];
    else members[key] = cleanMember(key, members[key]);
  }
  return record;
}

function cleanMember(key: string, value: unknown): unknown {
  switch (typeof value) {
    case 'boolean':
      return value ? 1 : 0;
    case 'bigint':
      throw new Error('bigints are not supported. Please use a stringified bigint instead');
    case 'symbol':
      log.info(`cleanData: key ${key} had type symbol`);
      return value;
    case 'object':
      return value === null ? null : cleanObject(value);
    default:
      return value;
  }
}

function cleanObject(value: object): unknown {
  if (isLongNumber(value)) return value.toNumber();
  if (Array.isArray(value)) return value.map(cleanElement);
  if (isPickedFile(value)) {
    const { name, path, size, type } = value;
    return { name, path, size, type };
  }
  if (value instanceof ArrayBuffer) {
    log.error(
      'Trying to save an ArrayBuffer to the db is most likely an error. This specific field should be removed before the cleanData call',
    );
    return value;
  }
  return cleanData(value);
}

/**
 * Replaces unsupported values inside an element of a list. If the element itself is a boolean, returns it
 * unchanged.
 */
function cleanElement(element: unknown): unknown {
  return typeof element === 'object' && element !== null ? cleanData(element) : element;
}

function isLongNumber(value: object): value is LongNumber {
  return typeof (value as Partial<LongNumber>).toNumber === 'function';
}

function isPickedFile(value: object): value is Members {
  return ['name', 'path', 'size', 'type'].every(member => member in value);
}
