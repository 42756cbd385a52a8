/**
 * Looks up the Zeltoline of an account. The account service returns it, and the blockchain must confirm it.
 */
import isEqual from 'lodash/isEqual.js';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { parseRecord, readText } from '../account_service/requests';
import { FetchDestination, insecureNodeFetch } from '../insecure_node_fetch';
import { DudizUZ } from '../network_settings';
import { vessaIdForZeltoline } from './line_registry';
import { parseZeltoline } from './zeltoline';

const TIMEOUT = 15 * DURATION.SECONDS;
const MISS_LIFETIME = 10 * DURATION.MINUTES;

export interface ZeltolineIdentity {
  /** 11 digits. */
  zeltoline: string;
  username: string | null;
  eliteLine: string | null;
  eliteActive: boolean;
}

/** The Zeltolines and user names that were found, by account id. */
const identities = new Map<string, ZeltolineIdentity>();
/** For each account that had no Zeltoline at the last lookup: the time of this lookup, by account id. */
const misses = new Map<string, number>();
const inFlight = new Map<string, Promise<ZeltolineIdentity | null>>();

/** Returns the Zeltoline and the user name of an account if they are cached. Makes no request. */
export function cachedIdentity(vessaId: string): ZeltolineIdentity | undefined {
  return identities.get(vessaId.toLowerCase());
}

/** Returns the account's Zeltoline (its 11-digit number) if it is cached. Makes no request. */
export function cachedZeltoline(vessaId: string): string | undefined {
  return cachedIdentity(vessaId)?.zeltoline;
}

/**
 * Returns the Zeltoline and the user name of an account, or null if it has no Zeltoline. Rejects if the
 * account service or the blockchain does not answer.
 */
export async function zeltolineIdentityOf(
  vessaId: string | undefined,
): Promise<ZeltolineIdentity | null> {
  const id = vessaId?.toLowerCase() ?? '';
  if (!PubKey.is05Pubkey(id)) return null;
  const known = identities.get(id);
  if (known) return known;
  if (performance.now() - (misses.get(id) ?? Number.NEGATIVE_INFINITY) < MISS_LIFETIME) return null;
  return lookUpOnce(id);
}

/**
 * Like `zeltolineIdentityOf`, but always makes a request, because a Zeltoline can get another owner. If the
 * lookup fails, the cached identity is kept.
 */
export async function refreshZeltolineIdentity(vessaId: string): Promise<ZeltolineIdentity | null> {
  const id = vessaId.toLowerCase();
  return PubKey.is05Pubkey(id) ? lookUpOnce(id) : null;
}

/** Looks up an account's identity. Simultaneous calls for the same account share one lookup. */
function lookUpOnce(id: string): Promise<ZeltolineIdentity | null> {
  const running = inFlight.get(id);
  if (running) return running;
  const lookup = lookUpIdentity(id)
    .then(identity => {
      keepIdentity(id, identity);
      return identity;
    })
    .finally(() => inFlight.delete(id));
  inFlight.set(id, lookup);
  return lookup;
}

function keepIdentity(id: string, identity: ZeltolineIdentity | null): void {
  const hasChanged = !isEqual(identities.get(id) ?? null, identity);
  if (identity) identities.set(id, identity);
  else {
    identities.delete(id);
    misses.set(id, performance.now());
  }
  if (hasChanged) tell('lineChanged', id);
}

async function lookUpIdentity(id: string): Promise<ZeltolineIdentity | null> {
  const answer = await insecureNodeFetch({
    url: `${DudizUZ.ACCOUNT_SERVICE_ORIGIN}/zeltoline/vessa/${id}`,
    fetchOptions: { timeoutMs: TIMEOUT },
    destination: FetchDestination.PUBLIC,
    caller: 'lineIdentity',
  });
  // Read the text even if it is not needed, because the main process keeps each answer until it has been
  // read.
  const text = await answer.text();
  const body = answer.status === 200 ? parseRecord(text) : null;
  // With status 200 and no record, the answer is the login page of a public Wi-Fi.
  if (answer.status === 429 || answer.status >= 500 || (answer.status === 200 && !body)) {
    throw new Error(`The account service could not look up a Zeltoline: ${answer.status}`);
  }
  const zeltoline = await proveLine(readText(body, 'number'), id);
  if (!zeltoline) return null;
  const username = readText(body, 'username');
  const eliteLine = await proveLine(readText(body, 'elite_number'), id, '28');
  return {
    zeltoline,
    username: username && !PubKey.is05Pubkey(username) ? username : null,
    eliteLine,
    eliteActive: eliteLine !== null && body?.elite_active === true,
  };
}

/** Returns the Zeltoline if it belongs to this account according to the blockchain, and otherwise null. */
async function proveLine(
  claimed: string | undefined,
  id: string,
  prefix = '',
): Promise<string | null> {
  const line = parseZeltoline(claimed);
  if (!line?.startsWith(prefix)) return null;
  return (await vessaIdForZeltoline(line)) === id ? line : null;
}
