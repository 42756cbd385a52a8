/** Creates accounts and groups that can sign requests. Uses no code of the messenger. */
import { randomBytes } from 'node:crypto';
import sodium from 'libsodium-wrappers-sumo';
import { makeCredentials, signAsMember, tokenOf } from '../../zuvodizu/crypto/credentials';

/**
 * The id contains the X25519 form of the key, which cannot verify signatures, so `sign` sends the
 * Ed25519 key too. `sodium.ready` must have resolved before this is called.
 */
export function makeAccount() {
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(randomBytes(32));
  const x25519 = sodium.crypto_sign_ed25519_pk_to_curve25519(publicKey);
  return {
    id: `05${sodium.to_hex(x25519)}`,
    publicKey,
    secretKey: privateKey,
    sign: (text: string) => ({
      pubkey: `05${sodium.to_hex(x25519)}`,
      pubkey_ed25519: sodium.to_hex(publicKey),
      signature: signWith(privateKey, text),
    }),
  };
}

/**
 * A group id contains the Ed25519 key itself, so its signatures need no separate key field.
 */
export function makeGroup() {
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(randomBytes(32));
  const id = `03${sodium.to_hex(publicKey)}`;
  return {
    id,
    sign: (text: string | Uint8Array) => ({ pubkey: id, signature: signWith(privateKey, text) }),
    // Credentials are made with the group's private key. The parameter hides the group's own
    // `publicKey`, and random bytes suffice as a default because no private key of the member is
    // used here.
    addMember(publicKey = randomBytes(32)) {
      const credentials = makeCredentials(privateKey, publicKey);
      return {
        token: tokenOf(privateKey, publicKey),
        sign: (text: string) => ({ pubkey: id, ...signAsMember(Buffer.from(text), credentials) }),
      };
    },
  };
}

/** Checks the signature of a node, as clients do. */
export function isSignedBy(nodeKey: string, signature: string, text: string): boolean {
  return sodium.crypto_sign_verify_detached(
    Buffer.from(signature, 'base64'),
    text,
    sodium.from_hex(nodeKey),
  );
}

/**
 * Encodes as base64 because `isAuthorised` decodes signatures that way.
 */
function signWith(secretKey: Uint8Array, text: string | Uint8Array): string {
  return Buffer.from(sodium.crypto_sign_detached(text, secretKey)).toString('base64');
}
