/** Attachments are filled up with zeros, so that their size says little about what they are. */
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

/** Null when there is no padding, since then the expected size is wrong. */
export function getUnpaddedAttachment(data: Uint8Array, expectedSize: number): Uint8Array | null {
  return data.length > expectedSize ? data.slice(0, expectedSize) : null;
}

function getPaddedSize(length: number): number {
  const steps = Math.ceil(Math.log(length) / Math.log(GROWTH));
  const size = Math.max(SMALLEST_SIZE, Math.floor(GROWTH ** steps));
  // what is small enough for the file server must stay so
  return length <= MAX_ATTACHMENT_FILESIZE_BYTES
    ? Math.min(size, MAX_ATTACHMENT_FILESIZE_BYTES)
    : size;
}
