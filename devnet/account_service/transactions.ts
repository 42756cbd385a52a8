/** Decodes signed transactions: their fields, hash and sender. */
import { secp256k1 } from '@noble/curves/secp256k1.js';
import { keccak_256 } from '@noble/hashes/sha3.js';

export const CHAIN_ID = 28282n;

export interface Transaction {
  hash: string;
  sender: string;
  nonce: number;
  gasPrice: bigint;
  gasLimit: bigint;
  to: string;
  /** without "0x" */
  data: string;
}

/** Decodes a signed transaction. Throws if it or its signature is invalid. */
export function readTransaction(raw: string): Transaction {
  const bytes = Buffer.from(raw.slice(2), 'hex');
  const [fields, rest] = readList(bytes);
  if (rest.length > 0 || fields.length !== 9) throw new Error('not a transaction');
  const [nonce, gasPrice, gasLimit, to, , data, v, r, s] = fields;
  // `v` is the chain id * 2 + 35 plus the recovery bit, so 56599 and 56600 are the only values
  // accepted for chain 28282. A signature made for another chain is refused here.
  const recovery = toNumber(v) - CHAIN_ID * 2n - 35n;
  if (recovery !== 0n && recovery !== 1n) throw new Error('invalid chain id for signer');
  // The wallet signed the first six fields followed by the chain id and two empty items, not the
  // bytes that arrived, so that list is encoded anew. The transaction's own hash covers all of
  // `bytes`, including the signature.
  const signed = keccak_256(
    writeList([...fields.slice(0, 6), writeNumber(CHAIN_ID), EMPTY, EMPTY]),
  );
  const signature = Buffer.concat([Buffer.of(Number(recovery)), pad(r), pad(s)]);
  const key = secp256k1.recoverPublicKey(signature, signed, { prehash: false });
  const point = secp256k1.Point.fromBytes(key).toBytes(false);
  return {
    hash: hex(keccak_256(bytes)),
    sender: hex(keccak_256(point.subarray(1)).subarray(-20)),
    nonce: Number(toNumber(nonce)),
    gasPrice: toNumber(gasPrice),
    gasLimit: toNumber(gasLimit),
    to: hex(to),
    data: data.toString('hex'),
  };
}

const EMPTY = Buffer.alloc(0);
const hex = (bytes: Uint8Array) => `0x${Buffer.from(bytes).toString('hex')}`;
/**
 * Zero is encoded as no bytes at all, and `BigInt('0x')` would throw, hence the '0'.
 */
const toNumber = (bytes: Buffer) => BigInt(`0x${bytes.toString('hex') || '0'}`);
/**
 * `r` and `s` can arrive shorter, without leading zeros, but the signature needs 32 bytes for
 * each. A longer value throws, because `alloc` gets a negative size.
 */
const pad = (bytes: Buffer) => Buffer.concat([Buffer.alloc(32 - bytes.length), bytes]);

function writeNumber(value: bigint): Buffer {
  const digits = value.toString(16);
  return Buffer.from(digits.length % 2 === 0 ? digits : `0${digits}`, 'hex');
}

/** Decodes a list of byte strings. Returns its items and the remaining bytes. */
function readList(bytes: Buffer): [Buffer[], Buffer] {
  const [content, rest] = split(bytes, 0xc0);
  const items: Buffer[] = [];
  for (let left = content; left.length > 0; ) {
    const isByte = left[0] < 0x80;
    const [item, next] = isByte ? [left.subarray(0, 1), left.subarray(1)] : split(left, 0x80);
    items.push(item);
    left = next;
  }
  return [items, rest];
}

function split(bytes: Buffer, offset: number): [Buffer, Buffer] {
  // Up to 55, this is the length of the content. Above that, it tells how many length bytes
  // follow. With offset 0x80, a first byte of 0x83 means 3 bytes of content, while 0xb8 gives 56:
  // one length byte, and content from index 2.
  const short = bytes[0] - offset;
  // Written as a negation so that it also catches NaN, which empty input yields.
  if (!(short >= 0 && short < 64)) throw new Error('malformed transaction');
  const start = short < 56 ? 1 : short - 54;
  const length = short < 56 ? short : Number(toNumber(bytes.subarray(1, start)));
  if (start + length > bytes.length) throw new Error('malformed transaction');
  return [bytes.subarray(start, start + length), bytes.subarray(start + length)];
}

function writeList(items: Buffer[]): Buffer {
  const content = Buffer.concat(
    items.flatMap(item =>
      item.length === 1 && item[0] < 0x80 ? [item] : [head(item, 0x80), item],
    ),
  );
  return Buffer.concat([head(content, 0xc0), content]);
}

function head({ length }: Buffer, offset: number): Buffer {
  if (length < 56) return Buffer.of(offset + length);
  const digits = writeNumber(BigInt(length));
  return Buffer.concat([Buffer.of(offset + 55 + digits.length), digits]);
}
