/** Signs transactions in the chain's oldest format, which every node accepts. */
import { secp256k1 } from '@noble/curves/secp256k1.js';
import { keccak_256 } from '@noble/hashes/sha3.js';
import { concat } from '../../../zuvodizu/crypto/bytes';
import { fromHexToArray, toHex } from '../../util/string';

export const CHAIN_ID = 28282n;
const NO_BYTES = new Uint8Array(0);

export interface Transaction {
  nonce: bigint;
  gasPrice: bigint;
  gasLimit: bigint;
  to: string;
  /** The call data, in hex with "0x". */
  data: string;
  /** In wei, 0 by default. */
  value?: bigint;
}

export interface SignedTransaction {
  hash: string;
  /** The encoded transaction for `eth_sendRawTransaction`. */
  raw: string;
}

/** The signature includes the chain's id, so that the transaction is invalid on other chains. */
export function signTransaction(
  transaction: Transaction,
  privateKey: Uint8Array,
  chainId = CHAIN_ID,
): SignedTransaction {
  const { nonce, gasPrice, gasLimit, to, data, value = 0n } = transaction;
  const fields = [
    ...[nonce, gasPrice, gasLimit].map(numberBytes),
    fromHexToArray(to.slice(2)),
    numberBytes(value),
    fromHexToArray(data.slice(2)),
  ];
  const unsigned = encodeList([...fields, numberBytes(chainId), NO_BYTES, NO_BYTES]);
  const signature = secp256k1.sign(keccak_256(unsigned), privateKey, {
    prehash: false,
    format: 'recovered',
  });
  const v = chainId * 2n + 35n + BigInt(signature[0]);
  const [r, s] = [signature.subarray(1, 33), signature.subarray(33)].map(bytes =>
    numberBytes(BigInt(`0x${toHex(bytes)}`)),
  );
  const signed = encodeList([...fields, numberBytes(v), r, s]);
  return { hash: `0x${toHex(keccak_256(signed))}`, raw: `0x${toHex(signed)}` };
}

/**
 * Returns the nonce of a signed transaction: the number of transactions that the wallet had made before. It
 * is the first field.
 */
export function readNonce(raw: string): bigint {
  const bytes = fromHexToArray(raw.slice(2));
  const start = bytes[0] < 0xf8 ? 1 : bytes[0] - 0xf6;
  const first = bytes[start];
  if (first < 0x80) return BigInt(first);
  return BigInt(`0x0${toHex(bytes.subarray(start + 1, start + 1 + first - 0x80))}`);
}

/** Returns the bytes without leading zeros, and no bytes for 0. */
function numberBytes(value: bigint): Uint8Array {
  const digits = value === 0n ? '' : value.toString(16);
  return fromHexToArray(digits.length % 2 === 0 ? digits : `0${digits}`);
}

/** Encodes a list of byte strings as RLP. */
function encodeList(items: Uint8Array[]): Uint8Array {
  const content = concat(...items.map(encodeBytes));
  return concat(encodeLength(content.length, 0xc0), content);
}

function encodeBytes(bytes: Uint8Array): Uint8Array {
  if (bytes.length === 1 && bytes[0] < 0x80) return bytes;
  return concat(encodeLength(bytes.length, 0x80), bytes);
}

function encodeLength(length: number, offset: number): Uint8Array {
  if (length < 56) return Uint8Array.of(offset + length);
  const digits = numberBytes(BigInt(length));
  return Uint8Array.of(offset + 55 + digits.length, ...digits);
}
