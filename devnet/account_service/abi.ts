/**
 * Encodes and decodes calls to contracts on the blockchain: 8 hex digits name the function, and its arguments
 * follow in words of 64 digits.
 */
import { keccak_256 } from '@noble/hashes/sha3.js';

/** The address of the contract that maps names to accounts and wallets. */
export const REGISTRY = `0x${'e5'.repeat(20)}`;

const WORD = 64;

export interface Call {
  /** Eight hex digits that identify the function: the start of the hash of its name and parameter types. */
  name: string;
  words: string[];
}

export function readCall(data: string): Call {
  const digits = data.replace(/^0x/, '');
  return { name: digits.slice(0, 8), words: digits.slice(8).match(/.{64}/g) ?? [] };
}

export function select(signature: string): string {
  return hash(signature).toString('hex').slice(0, 8);
}

export function word(value: bigint | number | string): string {
  return BigInt(value).toString(16).padStart(WORD, '0');
}

export function readAddress(digits: string): string {
  return `0x${digits.slice(-40)}`;
}

/** Decodes a text. The first word is its length. */
export function readText(words: string[]): string {
  const [length, ...content] = words;
  return Buffer.from(content.join(''), 'hex').toString('utf8', 0, Number(`0x${length}`));
}

export function writeText(text: string): string {
  const digits = Buffer.from(text).toString('hex');
  const filled = digits.padEnd(Math.ceil(digits.length / WORD) * WORD, '0');
  return `0x${word(32)}${word(digits.length / 2)}${filled}`;
}

/** Returns the hash under which the registry stores a name. */
export function hashName(name: string): string {
  let node = Buffer.alloc(32);
  for (const label of name.split('.').reverse()) node = hash(Buffer.concat([node, hash(label)]));
  return node.toString('hex');
}

function hash(content: string | Uint8Array): Buffer<ArrayBuffer> {
  return Buffer.from(keccak_256(Buffer.from(content)));
}
