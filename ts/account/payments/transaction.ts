/** Signs transactions of the chain in their oldest form, which every node takes. */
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
  /** "0x" and the bytes of the call */
  data: string;
  /** in wei; none by default */
  value?: bigint;
}

export interface SignedTransaction {
  hash: string;
  /** as nodes take it */
  raw: string;
}

/** The signature also covers the chain's id, so that no other chain takes it. */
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

/** How many transactions of the wallet come before this one. It is the first field. */
export function readNonce(raw: string): bigint {
  const bytes = fromHexToArray(raw.slice(2));
  const start = bytes[0] < 0xf8 ? 1 : bytes[0] - 0xf6;
  const first = bytes[start];
  if (first < 0x80) return BigInt(first);
  return BigInt(`0x0${toHex(bytes.subarray(start + 1, start + 1 + first - 0x80))}`);
}

/** Without leading zeros; none at all for 0. */
function numberBytes(value: bigint): Uint8Array {
  const digits = value === 0n ? '' : value.toString(16);
  return fromHexToArray(digits.length % 2 === 0 ? digits : `0${digits}`);
}

/** Byte strings in the chain's own form, RLP. */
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
