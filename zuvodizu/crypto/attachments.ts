/**
 * Encrypts attachments. The key is derived from the content and our seed, so sending a file again uploads the
 * same bytes. Without the seed, the server can't test whether they are a certain file.
 */
import { concat } from './bytes';
import { FORMAT, openFormat, orThrow } from './envelopes';
import { box, derive, openBox, pad, unpad } from './keys';

const LARGEST_SIZE = 10_000_000;
const SMALLEST_STEP = 256;

export function sealAttachment(
  seed: Uint8Array,
  domain: string,
  data: Uint8Array,
  allowLarge: boolean,
): { encryptedData: Uint8Array; encryptionKey: Uint8Array } {
  if (data.length > LARGEST_SIZE && !allowLarge) {
    throw new Error(`attachments may have at most ${LARGEST_SIZE} bytes`);
  }
  const encryptionKey = derive(seed, 'attachment', domain, data);
  const padded = pad(data, paddingStep(data.length));
  return { encryptedData: concat(FORMAT, box(encryptionKey, padded)), encryptionKey };
}

export function openAttachment(encryptedData: Uint8Array, key: Uint8Array): Uint8Array {
  const padded = orThrow(openBox(key, openFormat(encryptedData).rest()));
  return unpad(padded, paddingStep(padded.length));
}

/**
 * Attachments are padded to a multiple of this step, which adds at most a sixteenth to large ones. To remove
 * the padding, the step is computed from the padded size. It may be larger then, which does no harm.
 */
function paddingStep(size: number): number {
  return size < 16 * SMALLEST_STEP ? SMALLEST_STEP : 2 ** (Math.floor(Math.log2(size)) - 4);
}
