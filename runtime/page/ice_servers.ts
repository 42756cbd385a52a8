import { callRuntime } from './own_calls';

/**
 * Pages look up no host names, not even for calls. This puts addresses in place of the names of
 * relays. A name that nobody knows stays as it is, and the call goes on without that relay.
 */
export function resolveIceServers(servers: RTCIceServer[]): Promise<RTCIceServer[]> {
  return Promise.all(
    servers.map(async server => {
      const urls = await Promise.all([server.urls].flat().map(resolveUrl));
      return { ...server, urls: urls.flat() };
    }),
  );
}

/** "turn:relay.example:3478?transport=udp" once for each address of the relay. */
async function resolveUrl(url: string): Promise<string[]> {
  const [, scheme, host, rest] = /^(\w+:)([^:?[\]]+)(.*)$/.exec(url) ?? [];
  if (!scheme || !host) return [url];
  const addresses = await callRuntime('runtime:resolve-host', host).catch(() => [host]);
  return addresses.map(address => {
    const isVersion6 = address.includes(':');
    return `${scheme}${isVersion6 ? `[${address}]` : address}${rest}`;
  });
}
