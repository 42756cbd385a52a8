/** A file's id on its server is the end of its address. */
import Long from 'long';
import { log } from '../../util/logger';

const LARGEST_LENGTH = 19;

export function attachmentIdAsStrFromUrl(url: string): string {
  const id = getLastSegment(new URL(url));
  if (!id) throw new Error('attachmentIdAsStrFromUrl last segment is not valid');
  return id;
}

/** For peers that still know files by number. Today's ids are mostly texts: those give 0. */
export function attachmentIdAsLongFromUrl(url: string): Long {
  const id = URL.canParse(url) && getLastSegment(new URL(url));
  if (!id) throw new Error('attachmentIdAsLongFromUrl last is not valid');
  if (/^-?\d+$/.test(id) && id.length <= LARGEST_LENGTH) return Long.fromString(id);
  log.warn('the id of a file is no number');
  return Long.ZERO;
}

function getLastSegment({ pathname }: URL): string | undefined {
  return pathname.split('/').findLast(segment => segment !== '');
}
