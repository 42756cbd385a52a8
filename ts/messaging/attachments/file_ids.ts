/** Reads the id of a file on its server, which is the last part of its URL. */
import Long from 'long';
import { log } from '../../util/logger';

const LARGEST_LENGTH = 19;

export function attachmentIdAsStrFromUrl(url: string): string {
  const id = getLastSegment(new URL(url));
  if (!id) throw new Error('attachmentIdAsStrFromUrl last segment is not valid');
  return id;
}

/**
 * Returns the id as a number, which older versions of the application expect. Returns 0 if the id is not a
 * number, as for most current files.
 */
export function attachmentIdAsLongFromUrl(url: string): Long {
  const id = URL.canParse(url) && getLastSegment(new URL(url));
  if (!id) throw new Error('attachmentIdAsLongFromUrl last is not valid');
  if (/^-?\d+$/.test(id) && id.length <= LARGEST_LENGTH) return Long.fromString(id);
  log.warn('the id of a file is not a number, so older versions get 0 instead');
  return Long.ZERO;
}

function getLastSegment({ pathname }: URL): string | undefined {
  return pathname.split('/').findLast(segment => segment !== '');
}
