/** Looks up the account and the wallet of a Zeltoline on the blockchain. */
import { keccak_256 } from '@noble/hashes/sha3.js';
import { concat } from '../../../zuvodizu/crypto/bytes';
import { DURATION } from '../../util/constants';
import { decode, fromHexToArray, toHex } from '../../util/string';
import { readWord, requestChain, selector, word } from '../chain_request';
import { DudizUZ } from '../network_settings';
import { parseZeltoline } from './zeltoline';

const ENS_PARENT = 'zeltoline';
const VESSA_TEXT_KEY = 'vessa';
const ZERO_ADDRESS = `0x${'0'.repeat(40)}`;
const TIMEOUT = 15 * DURATION.SECONDS;
const WORD_BYTES = 32;

/** Returns the account that owns a Zeltoline, or null if nobody owns it. Rejects if there is no answer. */
export async function vessaIdForZeltoline(typedLine: string): Promise<string | null> {
  const found = await findResolver(typedLine);
  if (!found) return null;
  const key = new TextEncoder().encode(VESSA_TEXT_KEY);
  const result = await ethCall(found.resolver, [
    selector('text(bytes32,string)'),
    found.node,
    word(2 * WORD_BYTES),
    word(key.length),
    toHex(key).padEnd(2 * WORD_BYTES, '0'),
  ]);
  const id = result && readText(result)?.trim().toLowerCase();
  return id && /^05[0-9a-f]{64}$/.test(id) ? id : null;
}

/** Returns the wallet of a Zeltoline, or null if nobody owns it. Rejects if there is no answer. */
export async function walletAddressForZeltoline(typedLine: string): Promise<string | null> {
  const found = await findResolver(typedLine);
  return (
    found && readAddress(await ethCall(found.resolver, [selector('addr(bytes32)'), found.node]))
  );
}

async function findResolver(typedLine: string): Promise<{ resolver: string; node: string } | null> {
  const line = parseZeltoline(typedLine);
  if (!line) return null;
  const node = toHex(namehash(`${line}.${ENS_PARENT}`));
  const answer = await ethCall(DudizUZ.ENS_REGISTRY, [selector('resolver(bytes32)'), node]);
  const resolver = readAddress(answer);
  return resolver ? { resolver, node } : null;
}

/**
 * Calls a contract on the blockchain. Returns the result in hex, or null if there is none. Rejects if the
 * blockchain does not answer: null would mean that nobody owns the Zeltoline.
 */
async function ethCall(to: string, data: string[]): Promise<string | null> {
  const call = { to, data: `0x${data.join('')}` };
  const answer = await requestChain('eth_call', [call, 'latest'], TIMEOUT);
  const { result, error } = (await answer.json()) as { result?: unknown; error?: RpcError };
  if (/revert/i.test(error?.message ?? '')) return null;
  if (error || typeof result !== 'string') {
    throw new Error(`The chain has not answered: ${answer.status} ${error?.message ?? ''}`);
  }
  return /^0x((?:[0-9a-f]{2})+)$/i.exec(result)?.[1] ?? null;
}

interface RpcError {
  message?: string;
}

/** The hash that identifies a name in the registry. */
function namehash(name: string): Uint8Array {
  const hashLabel = (node: Uint8Array, label: string) =>
    keccak_256(concat(node, keccak_256(new TextEncoder().encode(label))));
  return name.split('.').reduceRight(hashLabel, new Uint8Array(WORD_BYTES));
}

function readAddress(result: string | null): string | null {
  if (!result || result.length < 2 * WORD_BYTES) return null;
  const address = `0x${readWord(result, 0).slice(-40).toLowerCase()}`;
  return address === ZERO_ADDRESS ? null : address;
}

/**
 * Decodes a text that a contract has returned. The first 32 bytes say where the length of the text is stored.
 * The text comes right after its length.
 */
function readText(result: string): string | null {
  if (result.length < 4 * WORD_BYTES) return null;
  const start = Number.parseInt(readWord(result, 0), 16) / WORD_BYTES;
  const length = Number.parseInt(readWord(result, start), 16);
  const digits = result.slice((start + 1) * 2 * WORD_BYTES);
  return decode(fromHexToArray(digits.slice(0, 2 * length)), 'utf8');
}
