import { toHex } from '../util/string';

export class ECKeyPair {
  constructor(
    readonly publicKeyData: Uint8Array,
    readonly privateKeyData: Uint8Array,
  ) {}

  static fromArrayBuffer(publicKey: ArrayBuffer, privateKey: ArrayBuffer): ECKeyPair {
    return new ECKeyPair(new Uint8Array(publicKey), new Uint8Array(privateKey));
  }

  toHexKeyPair(): { publicHex: string; privateHex: string } {
    return { publicHex: toHex(this.publicKeyData), privateHex: toHex(this.privateKeyData) };
  }

  /** Never holds the private key: it ends up in logs. */
  toString(): string {
    return `ECKeyPair ${toHex(this.publicKeyData)}`;
  }
}
