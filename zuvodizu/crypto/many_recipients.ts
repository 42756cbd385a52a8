/** Encrypts separate messages for many recipients into one byte string. */
import { blob, concat, type Part } from './bytes';
import { FORMAT, openFormat } from './envelopes';
import { box, boxOpener, derive, dh, publicKeyOf, toX25519Public, toX25519Secret } from './keys';

/** Encrypts each message for the recipient at the same position. `recipients` are X25519 keys. */
export function sealForMany(
  senderSecretKey: Uint8Array,
  domain: string,
  recipients: Uint8Array[],
  messages: Uint8Array[],
): Uint8Array {
  if (recipients.length !== messages.length || recipients.some(key => key.length !== 32)) {
    throw new Error('each recipient needs a key of 32 bytes and a message');
  }
  const secretKey = toX25519Secret(senderSecretKey);
  const senderKey = toX25519Public(publicKeyOf(senderSecretKey));
  const boxes = recipients.flatMap((recipientKey, i) => {
    const shared = shareOrNull(secretKey, recipientKey);
    return shared
      ? [blob(box(deriveKey(shared, domain, senderKey, recipientKey), messages[i]))]
      : [];
  });
  return concat(FORMAT, ...boxes);
}

/**
 * Returns a function that decrypts our part of a message to many recipients. It throws if no part is for us,
 * or if the message has another sender or purpose (`domain`). Both keys are Ed25519 keys.
 */
export function openerFromMany(
  recipientSecretKey: Uint8Array,
  domain: string,
  senderPublicKey: Uint8Array,
): (encoded: Uint8Array) => Uint8Array {
  const senderKey = toX25519Public(senderPublicKey);
  const recipientKey = toX25519Public(publicKeyOf(recipientSecretKey));
  const shared = dh(toX25519Secret(recipientSecretKey), senderKey);
  const open = boxOpener(deriveKey(shared, domain, senderKey, recipientKey));
  return encoded => {
    const reader = openFormat(encoded);
    while (!reader.isAtEnd) {
      const message = open(reader.blob());
      if (message) return message;
    }
    throw new Error('nothing in this message is for us');
  };
}

/**
 * Returns the shared secret, or null if the recipient's key is invalid. That recipient then gets no message,
 * but the others do.
 */
function shareOrNull(secretKey: Uint8Array, publicKey: Uint8Array): Uint8Array | null {
  try {
    return dh(secretKey, publicKey);
  } catch {
    return null;
  }
}

function deriveKey(shared: Uint8Array, ...parts: [domain: string, sender: Part, recipient: Part]) {
  return derive(shared, 'many', ...parts);
}
