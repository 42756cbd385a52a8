import { verifyVersionRequest } from '../../zuvodizu/crypto/version_blinding';
import type { ServerRequest } from './onion_server';

const TOLERANCE_SECONDS = 60;

/** Returns the blinded id of the request's signer, or null if the signature or its time is wrong. */
export function findSigner(
  { headers, method, endpoint, body }: ServerRequest,
  now: number,
): string | null {
  const blindedId = headers['x-fs-pubkey'] ?? '';
  const signature = Buffer.from(headers['x-fs-signature'] ?? '', 'base64');
  const timestampSeconds = Number(headers['x-fs-timestamp']);
  const isNow = Math.abs(timestampSeconds - now / 1000) <= TOLERANCE_SECONDS;
  const request = { timestampSeconds, method, path: endpoint, body };
  return isNow && verifyVersionRequest(blindedId, signature, request) ? blindedId : null;
}
