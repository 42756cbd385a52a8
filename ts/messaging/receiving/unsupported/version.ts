import { getStartRecord } from '../../../shared/start_record';

/**
 * Returns the application's version. Each version tries once to read the messages that earlier ones could not
 * read.
 */
export function currentUnsupportedMessageVersion(): string {
  return getStartRecord()?.version ?? '';
}
