import { getSodiumRenderer } from '../../../identity';
import { log } from '../../../util/logger';
import { encode, fromUInt8ArrayToBase64 } from '../../../util/string';
import { SnodeNamespaces } from '../namespaces';
import { NetworkTime } from '../network_time';

/** A request whose signature contains the current time. Nodes accept it for only a minute. */
export interface TimedRequest {
  method: 'retrieve' | 'store' | 'delete_all';
  namespace: SnodeNamespaces | 'all';
}

export const SignatureShared = { getVerificationDataForStoreRetrieve, getSnodeSignatureShared };

/**
 * Returns the text to sign. It contains the current time, and the namespace unless that is the default one.
 */
function getVerificationDataForStoreRetrieve({ method, namespace }: TimedRequest) {
  const signatureTimestamp = NetworkTime.now();
  const writtenNamespace = namespace === SnodeNamespaces.Default ? '' : namespace;
  const toSign = toUtf8(`${method}${writtenNamespace}${signatureTimestamp}`);
  return { toSign, signatureTimestamp };
}

/** Signs a request with the current time. `privKey` has 64 bytes. */
async function getSnodeSignatureShared({
  privKey,
  ...request
}: TimedRequest & { privKey: Uint8Array }) {
  const { toSign, signatureTimestamp } = getVerificationDataForStoreRetrieve(request);
  const signature = await signWithEd25519(toSign, privKey, 'getSnodeShared');
  return { timestamp: signatureTimestamp, signature };
}

/** Signs the data. Returns the signature in base64. `caller` is named in log lines. */
export async function signWithEd25519(
  data: string | Uint8Array,
  secretKey: Uint8Array,
  caller: string,
): Promise<string> {
  const sodium = await getSodiumRenderer();
  try {
    const bytes = typeof data === 'string' ? toUtf8(data) : data;
    return fromUInt8ArrayToBase64(sodium.crypto_sign_detached(bytes, secretKey));
  } catch (error) {
    log.warn(`${caller} failed with: `, (error as Error).message);
    throw error;
  }
}

export function toUtf8(text: string): Uint8Array {
  return new Uint8Array(encode(text, 'utf8'));
}
