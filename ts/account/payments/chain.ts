/** Sends requests to the chain, and encodes calls of the naira contract. */
import { requestChain, selector, word } from '../../network/chain_request';
import { DURATION } from '../../util/constants';

const MIN_GAS_PRICE = 10_000_000n;
const TIMEOUT = 20 * DURATION.SECONDS;

interface RpcAnswer {
  /** The result of the call, or undefined after an error. Null means "not found". */
  result?: unknown;
  /**
   * The error that a node of the chain has reported. Missing if a gateway in between has failed: its errors
   * are plain texts.
   */
  error?: { message?: string };
}

/** Sends a JSON-RPC request to the chain. Returns null if there is no readable answer. */
export async function rpc(
  method: string,
  params: unknown[],
  timeoutMs = TIMEOUT,
): Promise<RpcAnswer | null> {
  try {
    const answer = await requestChain(method, params, timeoutMs);
    const { result, error } = (await answer.json()) as Record<string, unknown>;
    if (!error) return { result };
    return typeof error === 'object' ? { error } : {};
  } catch {
    return null;
  }
}

export function isAddress(text?: string | null): boolean {
  return /^0x[0-9a-fA-F]{40}$/.test(text ?? '');
}

export function transferData(to: string, units: bigint): string {
  return `0x${selector('transfer(address,uint256)')}${addrWord(to)}${word(units)}`;
}

export function burnData(units: bigint): string {
  return `0x${selector('burn(uint256)')}${word(units)}`;
}

/** Returns the balance in wei, or null if it can't be read. */
export function nativeBalance(address: string): Promise<bigint | null> {
  return rpcUint('eth_getBalance', [address, 'latest']);
}

export async function tokenBalance(
  token: string,
  owner: string,
  timeoutMs?: number,
): Promise<bigint | null> {
  const data = `0x${selector('balanceOf(address)')}${addrWord(owner)}`;
  return readUint(await rpc('eth_call', [{ to: token, data }, 'latest'], timeoutMs));
}

/**
 * Returns the price for one unit of gas, in wei. A transaction that offers less may never be carried out, and
 * would block all later ones.
 */
export async function gasPrice(): Promise<bigint | null> {
  const price = await rpcUint('eth_gasPrice', []);
  return price !== null && price < MIN_GAS_PRICE ? MIN_GAS_PRICE : price;
}

/**
 * Returns whether the transaction has succeeded. Returns null while it is pending, or if the request fails.
 */
export async function receipt(hash: string): Promise<{ ok: boolean } | null> {
  const answer = await rpc('eth_getTransactionReceipt', [hash]);
  const status = (answer?.result as { status?: unknown } | null | undefined)?.status;
  return status === '0x1' || status === '0x0' ? { ok: status === '0x1' } : null;
}

export async function txKnown(hash: string): Promise<boolean | null> {
  const answer = await rpc('eth_getTransactionByHash', [hash]);
  return answer?.result === undefined ? null : Boolean(answer.result);
}

/**
 * Sends a signed transaction again. Returns true if a node has it now. The chain carries it out only once,
 * however often it is sent.
 */
export async function rebroadcast(raw: string): Promise<boolean> {
  return isTaken(await rpc('eth_sendRawTransaction', [raw]));
}

export function isTaken(answer: RpcAnswer | null): boolean {
  if (answer?.error) return /already known/i.test(answer.error.message ?? '');
  return typeof answer?.result === 'string';
}

export async function rpcUint(method: string, params: unknown[]): Promise<bigint | null> {
  return readUint(await rpc(method, params));
}

export function readUint(answer: RpcAnswer | null): bigint | null {
  const result = answer?.result;
  return typeof result === 'string' && /^0x[0-9a-f]+$/i.test(result) ? BigInt(result) : null;
}

function addrWord(address: string): string {
  return word(BigInt(address));
}
