import { type CallRelay, zeltoCallRelays } from '../../network/account_service/call_relays';
import { ToastUtils } from '../../shared/notices';

type ResolveServers = (servers: RTCIceServer[]) => Promise<RTCIceServer[]>;

/** Without relays there is no call: the two would learn each other's address. */
export class NoRelaysError extends Error {
  override name = 'NoRelaysError';
}

let resolveServers: ResolveServers = async servers => servers;

/** The page itself looks up no names. */
export function openCallRelays(resolver: ResolveServers): void {
  resolveServers = resolver;
}

export async function findRelays(): Promise<RTCIceServer[]> {
  const relays: CallRelay[] = await zeltoCallRelays();
  if (relays.length === 0) throw new NoRelaysError('No relays (not signed in?)');
  return resolveServers(
    relays.map(({ urls, username, password }) => ({ urls, username, credential: password })),
  );
}

export function pushSignInNeeded(): void {
  ToastUtils.pushToastError(
    'dudizuzCallRelays',
    'Sign in to your Zelto App account (Settings → Privacy) to make and take calls.',
  );
}
