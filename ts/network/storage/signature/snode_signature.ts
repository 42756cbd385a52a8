/** Signs requests to our own swarm. */
import { UserUtils } from '../../../identity/user';
import { SnodeNamespaces } from '../namespaces';
import { SignatureShared, signWithEd25519, type TimedRequest } from './signature_shared';

/**
 * The value is written into the signed text as it stands; the empty string adds no word there.
 */
export type ShortenOrExtend = 'extend' | 'shorten' | '';

export interface ExpiryChange {
  shortenOrExtend: ShortenOrExtend;
  /** The new expiry of the messages. */
  expiryMs: number;
  /**
   * The order counts, because the hashes are joined into the signed text.
   */
  messagesHashes: string[];
}

export const SnodeSignature = {
  getSnodeSignatureParamsUs,
  getSnodeSignatureByHashesParams,
  generateUpdateExpiryOurSignature,
  generateGetExpiriesOurSignature,
};

/**
 * Signs with the current time. If `namespace` is left out, the default one is used, which the
 * signed text doesn't mention.
 */
async function getSnodeSignatureParamsUs({
  method,
  namespace = SnodeNamespaces.Default,
}: Pick<TimedRequest, 'method'> & Partial<TimedRequest>) {
  const { privKey, pubkey_ed25519 } = await readOurKeys();
  const signed = await SignatureShared.getSnodeSignatureShared({ method, namespace, privKey });
  return { ...signed, pubkey_ed25519, pubkey: UserUtils.getOurPubKeyStrFromCache() };
}

/**
 * The signature covers the method and the hashes, but not `pubkey`, which is only passed through
 * to the result. For `a` and `b` the signed text is `deleteab`.
 */
async function getSnodeSignatureByHashesParams({
  messagesHashes,
  method,
  pubkey,
}: {
  messagesHashes: string[];
  method: 'delete';
  pubkey: string;
}) {
  const { privKey, pubkey_ed25519 } = await readOurKeys();
  const text = `${method}${messagesHashes.join('')}`;
  const signature = await signWithEd25519(text, privKey, 'getSnodeSignatureParams');
  return { signature, pubkey_ed25519, pubkey, messages: messagesHashes };
}

/** Signs a request that changes when our messages expire. `timestamp` is the new expiry. */
async function generateUpdateExpiryOurSignature({
  shortenOrExtend,
  timestamp: expiryMs,
  messagesHashes,
}: Omit<ExpiryChange, 'expiryMs'> & { timestamp: number }) {
  // The Ed25519 key is returned as `pubkey` here, whereas the other functions return it as
  // `pubkey_ed25519`.
  const { privKey, pubkey_ed25519: pubkey } = await readOurKeys();
  const text = writeExpiryChange({ shortenOrExtend, expiryMs, messagesHashes });
  const signature = await signWithEd25519(text, privKey, 'generateUpdateExpirySignature');
  return { signature, pubkey };
}

/**
 * The caller chooses the timestamp and must send the same one, since it is part of the signed
 * text.
 */
async function generateGetExpiriesOurSignature({
  timestamp,
  messageHashes,
}: {
  timestamp: number;
  messageHashes: string[];
}) {
  const { privKey, pubkey_ed25519 } = await readOurKeys();
  const text = `get_expiries${timestamp}${messageHashes.join('')}`;
  const signature = await signWithEd25519(text, privKey, 'generateSignature "get_expiries"');
  return { signature, pubkey_ed25519 };
}

/**
 * Also used for groups, so a change here affects both kinds of signatures. With `extend`, expiry 5
 * and hashes `a` and `b` it returns `expireextend5ab`, and with an empty direction `expire5ab`.
 */
export function writeExpiryChange({ shortenOrExtend, expiryMs, messagesHashes }: ExpiryChange) {
  return `expire${shortenOrExtend}${expiryMs}${messagesHashes.join('')}`;
}

/**
 * Takes the private key as bytes and the public key from the other form of the same pair. If
 * either read fails, nothing is signed.
 */
async function readOurKeys() {
  const [{ privKeyBytes }, { pubKey }] = await Promise.all([
    UserUtils.getUserED25519KeyPairBytes(),
    UserUtils.getUserED25519KeyPair(),
  ]);
  return { privKey: privKeyBytes, pubkey_ed25519: pubKey };
}
