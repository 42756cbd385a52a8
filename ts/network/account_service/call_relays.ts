import { json } from './requests';
import { signOutOfZeltoAccount, zeltoAccount } from './stored_sign_in';

/** Carries a call when the two computers don't reach each other. */
export interface CallRelay {
  urls: string[];
  username: string;
  password: string;
  /** only where `urls` holds addresses */
  hostname?: string;
}

interface ListedRelay {
  urls?: string[];
  urlsWithIps?: string[];
  username: string;
  password: string;
  hostname?: string | null;
}

/** Fails when there is no answer. */
export async function zeltoCallRelays(): Promise<CallRelay[]> {
  const account = zeltoAccount();
  if (!account) return [];
  const { token } = account;
  const { status, body } = await json({ method: 'GET', path: '/calling/relays', token });
  if (status === 401) {
    // somebody may have signed in anew meanwhile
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
