/**
 * Stores the registered names of accounts, which are in lower case. Only somebody who knows a name can find
 * its entry and decrypt the account id in it. An entry consists of:
 *
 * - hash: `crypto_generichash(32, name)`, in base64
 * - value: nonce (24 bytes) ‖ the account id's 33 bytes in XChaCha20-Poly1305, in base64, under the key
 *   `crypto_generichash(32, "account of " + name)`
 */
import type { Database } from 'better-sqlite3';
import sodium from 'libsodium-wrappers-sumo';
import { fromHex } from '../zuvodizu/crypto/bytes';

export class NameRegistry {
  constructor(private readonly database: Database) {
    database.exec('create table if not exists names (hash text primary key, value text not null)');
  }

  register(name: string, accountId: string): void {
    const hash = sodium.crypto_generichash(32, name, null);
    const key = sodium.crypto_generichash(32, `account of ${name}`, null);
    const nonce = sodium.randombytes_buf(24);
    const sealed = sodium.crypto_aead_xchacha20poly1305_ietf_encrypt(
      fromHex(accountId),
      null,
      null,
      nonce,
      key,
    );
    this.database
      .prepare('insert or replace into names values (?, ?)')
      .run(toBase64(hash), toBase64(Buffer.concat([nonce, sealed])));
  }

  resolve(hash: string): string | undefined {
    return this.database.prepare('select value from names where hash = ?').pluck().get(hash) as
      | string
      | undefined;
  }
}

function toBase64(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('base64');
}
