/** The jobs of the utility worker, by name. */
import { decode, encode } from '../../../../util/string';
import { decryptAttachmentBufferNode, encryptAttachmentBufferNode } from './attachment_file';
import { verifyAllSignatures } from './community_signatures';
import { DecryptAESGCM, deriveSymmetricKey, encryptForPubkey } from './onion_layer';
import { processImage } from './process_image';

export type UtilJobs = typeof utilJobs;

export const utilJobs = {
  encryptForPubkey,
  DecryptAESGCM,
  deriveSymmetricKey,
  verifyAllSignatures,
  encryptAttachmentBufferNode,
  decryptAttachmentBufferNode,
  processImage,
  arrayBufferToStringBase64: (bytes: Uint8Array) => decode(bytes, 'base64'),
  fromBase64ToArrayBuffer: (text: string) => toBytes(text, 'base64'),
  fromHexToArrayBuffer: (text: string) => toBytes(text, 'hex'),
  bytesFromString: (text: string) => toBytes(text, 'utf8'),
};

/** Decodes a text. Throws for other values, because the decoder would read null as the text "null". */
function toBytes(text: string, encoding: 'base64' | 'hex' | 'utf8') {
  if (typeof text !== 'string') throw new TypeError('text type not correct');
  return new Uint8Array(encode(text, encoding));
}
