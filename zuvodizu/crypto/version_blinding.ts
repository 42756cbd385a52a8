/**
 * The blinded key with which we sign requests to servers, for example for the latest version. An account
 * always has the same one, but nobody can link it to the account.
 */
import { fromHex, NO_BYTES, toHex } from './bytes';
import { derive, keyPairOfSeed, seedOf, sign, verify } from './keys';

const LABEL = 'version';
const PREFIX = '25';

export interface VersionRequest {
  timestampSeconds: number;
  method: string;
  /** The path with the query. */
  path: string;
  body: Uint8Array | null;
}

export const BlindingWrapperNode = {
  blindVersionPubkey({ ed25519SecretKey }: { ed25519SecretKey: Uint8Array }): string {
    return PREFIX + toHex(versionKeys(ed25519SecretKey).publicKey);
  },

  blindVersionSignRequest(request: {
    ed25519SecretKey: Uint8Array;
    sigTimestampSeconds: number;
    sigMethod: string;
    sigPath: string;
    sigBody: Uint8Array | null;
  }): Uint8Array {
    const parts = signedParts({
      timestampSeconds: request.sigTimestampSeconds,
      method: request.sigMethod,
      path: request.sigPath,
      body: request.sigBody,
    });
    return sign(versionKeys(request.ed25519SecretKey).secretKey, LABEL, ...parts);
  },
};

/** Used by servers. Returns true if the owner of the blinded key has signed this request. */
export function verifyVersionRequest(
  blindedKey: string,
  signature: Uint8Array,
  request: VersionRequest,
): boolean {
  if (!/^25[0-9a-f]{64}$/i.test(blindedKey)) return false;
  return verify(signature, fromHex(blindedKey).subarray(1), LABEL, ...signedParts(request));
}

function versionKeys(ed25519SecretKey: Uint8Array) {
  return keyPairOfSeed(derive(seedOf(ed25519SecretKey), LABEL));
}

function signedParts({ timestampSeconds, method, path, body }: VersionRequest) {
  return [String(timestampSeconds), method, path, body ?? NO_BYTES];
}
