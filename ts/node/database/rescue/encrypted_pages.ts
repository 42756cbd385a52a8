/**
 * Reads single pages of the encrypted file without the database engine. After one damaged page the engine
 * refuses all requests, while this class can still read all others.
 */
import { createDecipheriv, createHmac, pbkdf2Sync } from 'node:crypto';
import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { NON_HEX } from '../database_utility';

const PAGE_BYTES = 4096;
const SALT_BYTES = 16;
const KEY_BYTES = 32;
const KEY_ROUNDS = 256_000;
const CHECK_KEY_ROUNDS = 2;
const CHECK_KEY_MASK = 0x3a;
const VECTOR_BYTES = 16;
const CHECKSUM_BYTES = 64;

/** The size of a page without its initialisation vector and checksum. */
export const CONTENT_BYTES = PAGE_BYTES - VECTOR_BYTES - CHECKSUM_BYTES;

/** The key is right if at least one of this many pages can be decrypted. */
const PAGES_TO_TRY = 200;

export class EncryptedPages {
  private readonly file: number;
  private readonly key: Buffer;
  private readonly checkKey: Buffer;

  constructor(filePath: string, key: string) {
    this.file = openSync(filePath, 'r');
    const salt = Buffer.alloc(SALT_BYTES);
    readSync(this.file, salt, 0, SALT_BYTES, 0);
    this.key = deriveKey(key, salt);
    const checkSalt = salt.map(byte => byte ^ CHECK_KEY_MASK);
    this.checkKey = pbkdf2Sync(this.key, checkSalt, CHECK_KEY_ROUNDS, KEY_BYTES, 'sha512');
  }

  get count(): number {
    return Math.floor(fstatSync(this.file).size / PAGE_BYTES);
  }

  /** Returns the content of a page, or null if it is damaged. The first page has the number 1. */
  read(number: number): Buffer | null {
    const page = Buffer.alloc(PAGE_BYTES);
    try {
      readSync(this.file, page, 0, PAGE_BYTES, (number - 1) * PAGE_BYTES);
    } catch {
      return null;
    }
    // The first page begins with the salt, which is not encrypted.
    const start = number === 1 ? SALT_BYTES : 0;
    const counted = Buffer.alloc(4);
    counted.writeUInt32LE(number);
    const checksum = createHmac('sha512', this.checkKey)
      .update(page.subarray(start, CONTENT_BYTES + VECTOR_BYTES))
      .update(counted)
      .digest();
    if (!checksum.equals(page.subarray(-CHECKSUM_BYTES))) return null;
    const vector = page.subarray(CONTENT_BYTES, CONTENT_BYTES + VECTOR_BYTES);
    const decipher = createDecipheriv('aes-256-cbc', this.key, vector).setAutoPadding(false);
    const content = decipher.update(page.subarray(start, CONTENT_BYTES));
    return start ? Buffer.concat([page.subarray(0, start), content]) : content;
  }

  isKeyRight(): boolean {
    for (let number = 1; number <= Math.min(this.count, PAGES_TO_TRY); number++) {
      if (this.read(number)) return true;
    }
    return false;
  }

  close(): void {
    closeSync(this.file);
  }
}

/**
 * Derives the key like the database engine: 64 hexadecimal digits are the key itself, other texts are pass
 * phrases.
 */
function deriveKey(key: string, salt: Buffer): Buffer {
  if (NON_HEX.test(key)) return pbkdf2Sync(key, salt, KEY_ROUNDS, KEY_BYTES, 'sha512');
  const digits = key.length === 2 * (KEY_BYTES + SALT_BYTES) ? key.slice(0, 2 * KEY_BYTES) : key;
  if (digits.length === 2 * KEY_BYTES) return Buffer.from(digits, 'hex');
  return pbkdf2Sync(`x'${key}'`, salt, KEY_ROUNDS, KEY_BYTES, 'sha512');
}
