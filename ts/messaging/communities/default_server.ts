/** The network's own community server, which has more than one address. */
import { DudizUZ } from '../../network/network_settings';
import { log } from '../../util/logger';
import { ConvoHub } from '../conversations/registry';
import { parseUrl } from './addresses';
import { OpenGroupData } from './rooms';

/** Returns null if the network has no community server. */
export function getOurTolvanUrl(): string | null {
  return DudizUZ.TOLVAN_DOMAIN ? `https://${DudizUZ.TOLVAN_DOMAIN}` : null;
}

export function isVessaRunOpenGroup(server: string | null | undefined): boolean {
  if (!server || typeof server !== 'string') return false;
  const text = server.toLowerCase();
  return getOurHosts().includes(parseUrl(text)?.hostname || text);
}

/**
 * Replaces an old or insecure address of the network's own server with the current one. Returns other URLs
 * unchanged.
 */
export function moveToOurTolvanUrl(serverUrl: string): string {
  const host = parseUrl(serverUrl)?.hostname;
  const isOld = host === DudizUZ.TOLVAN_LEGACY_IP || !serverUrl.startsWith('https');
  return (isVessaRunOpenGroup(host) && isOld && getOurTolvanUrl()) || serverUrl;
}

/** Returns true if we have joined the room under any address of its server. */
export function hasExistingOpenGroup(server: string, roomId: string): boolean {
  if (!server || typeof server !== 'string') return false;
  const text = server.toLowerCase();
  const host = (parseUrl(text) ?? parseUrl(`http://${text}`))?.host;
  if (!host) {
    log.error('the URL of a community server is invalid:', server);
    return false;
  }
  const hosts = [host, ...(isVessaRunOpenGroup(server) ? getOurHosts() : [])];
  const serverUrls = [text, ...hosts.flatMap(name => [name, `http://${name}`, `https://${name}`])];
  return [...new Set(serverUrls)]
    .flatMap(OpenGroupData.getV2OpenGroupRoomsByServerUrl)
    .some(room => room.roomId === roomId && ConvoHub.use().get(room.conversationId)?.isActive());
}

/** Returns the host names of the network's own server, without those that are not set. */
function getOurHosts(): string[] {
  return [DudizUZ.TOLVAN_DOMAIN, DudizUZ.TOLVAN_LEGACY_IP].filter(Boolean).map(toLowerCase);
}

const toLowerCase = (text: string) => text.toLowerCase();
