/** Pads attachments with zeros, so that their size reveals little about their content. */
import { MAX_ATTACHMENT_FILESIZE_BYTES } from '../../util/constants';
import { log } from '../../util/logger';

const SMALLEST_SIZE = 541;
const GROWTH = 1.05;

export function addAttachmentPadding(content: Uint8Array): Uint8Array<ArrayBuffer> {
  log.info('Adding attachment padding...');
  const padded = new Uint8Array(getPaddedSize(content.length));
  padded.set(content);
  return padded;
}

/** Removes the padding. Returns null if there is none. */
export function getUnpaddedAttachment(data: Uint8Array, expectedSize: number): Uint8Array | null {
  return data.length > expectedSize ? data.slice(0, expectedSize) : null;
}

function getPaddedSize(length: number): number {
  const steps = Math.ceil(Math.log(length) / Math.log(GROWTH));
  const size = Math.max(SMALLEST_SIZE, Math.floor(GROWTH ** steps));
  // The padding must not make a file too large for the file server.
  return length <= MAX_ATTACHMENT_FILESIZE_BYTES
    ? Math.min(size, MAX_ATTACHMENT_FILESIZE_BYTES)
    : size;
}
