/**
 * Assigns a port to each server. If possible, servers keep their ports when the network restarts with the
 * same folder, because clients have stored the addresses of nodes.
 */
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Settings } from './storage/settings';

export const LOOPBACK = '127.0.0.1';

export class Ports {
  private readonly known: Record<string, number>;

  /** A new network uses the ports from `firstPort` on. With 0 it takes any free ones. */
  constructor(
    private readonly settings: Settings,
    private readonly firstPort: number,
  ) {
    this.known = settings.read('ports') ?? {};
  }

  forget(name: string): void {
    delete this.known[name];
  }

  async listen(server: Server, name: string): Promise<number> {
    this.known[name] ??= this.firstPort && this.firstPort + Object.keys(this.known).length;
    try {
      await listenOn(server, this.known[name]);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
      await listenOn(server, 0);
    }
    this.known[name] = (server.address() as AddressInfo).port;
    this.settings.write('ports', this.known);
    return this.known[name];
  }
}

function listenOn(server: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, LOOPBACK, () => {
      server.off('error', reject);
      resolve();
    });
  });
}
