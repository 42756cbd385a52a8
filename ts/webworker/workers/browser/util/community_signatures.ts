import sodium from 'libsodium-wrappers-sumo';
import { verifyWithX25519 } from '../../../../../zuvodizu/crypto/xed25519';
import { log } from '../../../../util/logger';
import { fromBase64ToArray, fromHexToArray } from '../../../../util/string';

/** Matches blinded ids, which contain an Ed25519 key. All others contain an X25519 key. */
const BLINDED_ID = /^[12]5/;

interface SignedCommunityMessage {
  sender: string;
  base64EncodedData: string;
  base64EncodedSignature: string;
}

/**
 * Returns the indexes of the messages with a valid signature. Texts would be ambiguous: the same text may be
 * in the list twice, once with a forged signature.
 */
export function verifyAllSignatures(messages: SignedCommunityMessage[]): number[] {
  return messages.flatMap((message, index) => {
    if (isSignedBySender(message)) return [index];
    log.info('a community message carried an invalid signature');
    return [];
  });
}

function isSignedBySender(message: SignedCommunityMessage): boolean {
  try {
    const { sender, base64EncodedData, base64EncodedSignature } = message;
    assertText(sender, 'senderPubKey');
    assertText(base64EncodedData, 'messageBase64');
    assertText(base64EncodedSignature, 'signatureBase64');
    const data = fromBase64ToArray(base64EncodedData);
    const signature = fromBase64ToArray(base64EncodedSignature);
    const key = fromHexToArray(sender.slice(2));
    return BLINDED_ID.test(sender)
      ? sodium.crypto_sign_verify_detached(signature, data, key)
      : verifyWithX25519(key, data, signature);
  } catch (error) {
    log.error('verifySignature got an error:', error);
    return false;
  }
}

function assertText(value: unknown, name: string): void {
  if (typeof value !== 'string') throw new TypeError(`${name} type not correct`);
}
