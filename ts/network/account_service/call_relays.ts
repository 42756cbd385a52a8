import { json } from './requests';
import { signOutOfZeltoAccount, zeltoAccount } from './stored_sign_in';

/** A server that forwards the sound and video of calls, because the two computers never connect directly. */
export interface CallRelay {
  urls: string[];
  username: string;
  password: string;
  /** The host name for which the relay has a TLS certificate. Only set if `urls` contains IP addresses. */
  hostname?: string;
}

interface ListedRelay {
  urls?: string[];
  urlsWithIps?: string[];
  username: string;
  password: string;
  hostname?: string | null;
}

/**
 * Returns the relays for calls, or an empty list if we are not signed in. Rejects if the service does not
 * answer.
 */
export async function zeltoCallRelays(): Promise<CallRelay[]> {
  const account = zeltoAccount();
  if (!account) return [];
  const { token } = account;
  const { status, body } = await json({ method: 'GET', path: '/calling/relays', token });
  if (status === 401) {
    // Only sign out if the refused token is still in use: the user may have signed in again in the meantime.
    if (zeltoAccount()?.token === token) await signOutOfZeltoAccount();
    return [];
  }
  return Array.isArray(body?.relays) ? body.relays.flatMap(listForms) : [];
}

function listForms({ urls, urlsWithIps, username, password, hostname }: ListedRelay): CallRelay[] {
  const relays: CallRelay[] = [];
  if (urlsWithIps?.length) {
    const name = hostname && hostname !== 'null' ? hostname : undefined;
    relays.push({ urls: urlsWithIps, username, password, hostname: name });
  }
  if (urls?.length) relays.push({ urls, username, password });
  return relays;
}
