/** Reads the address of the naira contract, and our balance in it. */
import { Storage } from '../../data/storage';
import { ourWalletAddress } from '../../network/account_service/keys';
import { DURATION } from '../../util/constants';
import { unitsToKobo } from './amounts';
import { isAddress, tokenBalance } from './chain';
import { api, type Body, textOf } from './payments_api';
import { remember } from './remember';
import { CHAIN_ID } from './transaction';

const CONFIG_ITEM = 'naira-config';
const BALANCE_ITEM = 'naira-balance-';
const BALANCE_TIMEOUT = 15 * DURATION.SECONDS;
const DEFAULT_DECIMALS = 2;
const MOST_DECIMALS = 36;

export interface NairaConfig {
  /** The address of the token's contract on the blockchain, in lower case. */
  token: string;
  symbol: string;
  /** The number of decimal places of the token. */
  decimals: number;
}

export interface NairaBalance {
  kobo: number;
  /** False if the chain did not answer. Then `kobo` is the cached balance. */
  live: boolean;
}

export async function nairaConfig(): Promise<NairaConfig | null> {
  const answer = await api('GET', '/naira/config', undefined, false);
  if (!answer.ok) return storedNairaConfig();
  const config = readConfig(answer.value);
  if (config) await remember(CONFIG_ITEM, answer.value);
  return config;
}

/** Returns the last valid configuration that the service has sent. */
export function storedNairaConfig(): NairaConfig | null {
  const body = Storage.get<Body>(CONFIG_ITEM);
  return body ? readConfig(body) : null;
}

/**
 * Reads the configuration from an answer of the account service. Returns null if any value is invalid, since
 * a wrong number of decimals would make every amount wrong.
 */
function readConfig({ token_address, chain_id, symbol, decimals }: Body): NairaConfig | null {
  const token = textOf(token_address).toLowerCase();
  const digits = readNumber(decimals ?? DEFAULT_DECIMALS);
  const isOurChain = Number(chain_id ?? CHAIN_ID) === Number(CHAIN_ID);
  if (!isAddress(token) || !isOurChain || digits < 0 || digits > MOST_DECIMALS) return null;
  return { token, symbol: textOf(symbol) || 'NGN', decimals: digits };
}

/** Parses a whole number. Returns -1 for other values. */
function readNumber(value: unknown): number {
  const text = textOf(value);
  return /^\d{1,9}$/.test(text) ? Number(text) : -1;
}

export async function nairaBalance(config: NairaConfig): Promise<NairaBalance | null> {
  const wallet = ourWalletAddress();
  if (!wallet) return null;
  const units = await tokenBalance(config.token, wallet, BALANCE_TIMEOUT);
  if (units === null) return storedNairaBalance(wallet);
  const kobo = unitsToKobo(units, config.decimals);
  await remember(BALANCE_ITEM + wallet, kobo);
  return { kobo, live: true };
}

/** Returns the last known balance of our wallet. */
export function storedNairaBalance(wallet = ourWalletAddress()): NairaBalance | null {
  const kobo = Storage.get(BALANCE_ITEM + wallet);
  return typeof kobo === 'number' ? { kobo, live: false } : null;
}
