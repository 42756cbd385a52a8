import { type CallRelay, zeltoCallRelays } from '../../network/account_service/call_relays';
import { ToastUtils } from '../../shared/notices';

/** What the page cannot do by itself. */
interface RelayServices {
  /** looks up names */
  resolveIceServers(servers: RTCIceServer[]): Promise<RTCIceServer[]>;
  /** leads to relays that speak only TCP or TLS */
  bridgeIceServers(servers: Array<RTCIceServer & { name?: string }>): Promise<RTCIceServer[]>;
}

/** Without relays there is no call: the two would learn each other's address. */
export class NoRelaysError extends Error {
  override name = 'NoRelaysError';
}

let services: RelayServices | undefined;

export function openCallRelays(newServices: RelayServices): void {
  services = newServices;
}

/** The last resort are those over TCP and TLS, for networks that let nothing else through. */
export async function findRelays(isLastResort: boolean): Promise<RTCIceServer[]> {
  const relays: CallRelay[] = await zeltoCallRelays();
  if (relays.length === 0) throw new NoRelaysError('No relays (not signed in?)');
  const servers = relays.map(({ urls, username, password, hostname }) => ({
    urls,
    username,
    credential: password,
    name: hostname,
  }));
  const known = (await services?.resolveIceServers(servers)) ?? [];
  const bridged = isLastResort ? await services?.bridgeIceServers(servers) : undefined;
  return [...known, ...(bridged ?? [])].map(({ urls, username, credential }) => ({
    urls,
    username,
    credential,
  }));
}

export function pushSignInNeeded(): void {
  ToastUtils.pushToastError(
    'dudizuzCallRelays',
    'Sign in to your Zelto App account (Settings → Privacy) to make and take calls.',
  );
}
