/** Signs requests with a blinded key: the server sees that an account has sent them, but not which one. */
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { BlindingActions } from '../../webworker/wrappers/static_wrappers';
import { NetworkTime } from '../storage/network_time';

interface SignedRequest {
  method: string;
  /** The URL path exactly as it is sent, with the query. */
  path: string;
  body: string | null;
}

/** Returns the headers that sign a request. `ed25519SecretKey` has 64 bytes. */
export async function signBlinded(
  ed25519SecretKey: Uint8Array,
  { method, path, body }: SignedRequest,
): Promise<Record<string, string>> {
  const timestamp = NetworkTime.nowSeconds();
  const [blindedKey, signature] = await Promise.all([
    BlindingActions.blindVersionPubkey({ ed25519SecretKey }),
    BlindingActions.blindVersionSignRequest({
      ed25519SecretKey,
      sigTimestampSeconds: timestamp,
      sigMethod: method,
      sigPath: path,
      sigBody: body ? new TextEncoder().encode(body) : null,
    }),
  ]);
  return {
    'X-FS-Pubkey': blindedKey,
    'X-FS-Timestamp': String(timestamp),
    'X-FS-Signature': fromUInt8ArrayToBase64(signature),
  };
}
