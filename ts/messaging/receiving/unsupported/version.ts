import { getStartRecord } from '../../../shared/start_record';

/** Of the application: each version tries once what those before it could not read. */
export function currentUnsupportedMessageVersion(): string {
  return getStartRecord()?.version ?? '';
}
