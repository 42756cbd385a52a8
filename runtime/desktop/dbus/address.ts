import { connect, type Socket } from 'node:net';

export type BusKind = 'session' | 'system';

/** Connects to the session bus or the system bus of D-Bus. Rejects if there is none. */
export async function connectToBus(kind: BusKind): Promise<Socket> {
  const paths = findAddresses(kind).split(';').map(findSocket);
  for (const path of paths) {
    const socket = path && (await connectTo(path));
    if (socket) return socket;
  }
  throw new Error(`There is no D-Bus ${kind} bus`);
}

function findAddresses(kind: BusKind): string {
  const { env } = process;
  if (kind === 'system') {
    return env.DBUS_SYSTEM_BUS_ADDRESS ?? 'unix:path=/run/dbus/system_bus_socket';
  }
  return env.DBUS_SESSION_BUS_ADDRESS ?? `unix:path=${env.XDG_RUNTIME_DIR}/bus`;
}

/**
 * Returns the path of the socket in an address such as "unix:path=/run/user/1000/bus,guid=…". Special
 * characters are encoded as in URLs.
 */
function findSocket(address: string): string | undefined {
  const [, name, value = ''] = /^unix:(?:.*,)?(path|abstract)=([^,]*)/.exec(address) ?? [];
  if (!name) return undefined;
  return (name === 'abstract' ? '\0' : '') + decodeURIComponent(value);
}

function connectTo(path: string): Promise<Socket | undefined> {
  return new Promise(resolve => {
    const socket = connect(path);
    socket.once('connect', () => resolve(socket));
    socket.once('error', () => resolve(undefined));
  });
}
