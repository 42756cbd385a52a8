import { type CallRelay, zeltoCallRelays } from '../../network/account_service/call_relays';
import { ToastUtils } from '../../shared/notices';

/** Functions of the main process that help the page to reach the relays. */
interface RelayServices {
  /** Looks up the host names of the relays. */
  resolveIceServers(servers: RTCIceServer[]): Promise<RTCIceServer[]>;
  /**
   * Returns local addresses that forward to the relays that only accept TCP or TLS. Leaves out all other
   * relays.
   */
  bridgeIceServers(servers: Array<RTCIceServer & { name?: string }>): Promise<RTCIceServer[]>;
}

/** Calls need a relay, because a direct connection would reveal both network addresses. */
export class NoRelaysError extends Error {
  override name = 'NoRelaysError';
}

let services: RelayServices | undefined;

export function openCallRelays(newServices: RelayServices): void {
  services = newServices;
}

/**
 * Returns the relays for a call. With `isLastResort`, includes relays over TCP and TLS, for networks that
 * block everything else.
 */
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
