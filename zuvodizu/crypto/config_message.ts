/** Encrypts the content of a config message before it is stored on the swarm. */
import { concat } from './bytes';
import { FORMAT, openFormat } from './envelopes';
import { box, derive, openBox, pad, unpad } from './keys';

const PADDING_STEP = 1024;

/** Encrypts the content. `secret` is an account's seed or a group's key, `kind` the name of the object. */
export function sealConfig(secret: Uint8Array, kind: string, content: Uint8Array): Uint8Array {
  return concat(FORMAT, box(configKey(secret, kind), pad(content, PADDING_STEP)));
}

/** Decrypts a message. Returns null if it was not encrypted with this secret for this kind. */
export function openConfig(
  secret: Uint8Array,
  kind: string,
  message: Uint8Array,
): Uint8Array | null {
  try {
    const padded = openBox(configKey(secret, kind), openFormat(message).rest());
    return padded && unpad(padded, PADDING_STEP);
  } catch {
    return null;
  }
}

function configKey(secret: Uint8Array, kind: string): Uint8Array {
  return derive(secret, 'config', kind);
}
