/** Sends requests to the blockchain, and encodes calls of its contracts. */
import { keccak_256 } from '@noble/hashes/sha3.js';
import { toHex } from '../util/string';
import { FetchDestination, insecureNodeFetch } from './insecure_node_fetch';
import { getChainUrl } from './network_settings';
import type { HttpAnswer } from './page_http';

const WORD_DIGITS = 64;

/** Sends a JSON-RPC request to the blockchain. Rejects if there is no answer. */
export function requestChain(
  method: string,
  params: unknown[],
  timeoutMs: number,
): Promise<HttpAnswer> {
  return insecureNodeFetch({
    url: getChainUrl(),
    fetchOptions: {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ jsonrpc: '2.0', id: 1, method, params }),
      timeoutMs,
    },
    destination: FetchDestination.PUBLIC,
    caller: 'chain',
  });
}

/** Returns the 8 hexadecimal digits that select a contract function such as "burn(uint256)". */
export function selector(signature: string): string {
  return toHex(keccak_256(new TextEncoder().encode(signature)).subarray(0, 4));
}

/** Encodes a number as 32 bytes in hex, without "0x". */
export function word(value: bigint | number): string {
  return value.toString(16).padStart(WORD_DIGITS, '0');
}

export function readWord(result: string, index: number): string {
  return result.slice(index * WORD_DIGITS, (index + 1) * WORD_DIGITS);
}
