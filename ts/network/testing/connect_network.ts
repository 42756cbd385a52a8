/**
 * Starts a network and a complete client with its own account, in the test's process.
 *
 *     const client = await connectNetwork();
 *     await SnodePool.getSwarmFor(client.accountId);
 *     client.network.requests;
 *     await client.stop();
 */
import { type Network, type NetworkOptions, startNetwork } from '../../../devnet/network';
import { type Client, connectClient } from './connect_client';

export interface ConnectedClient extends Client {
  network: Network;
}

export async function connectNetwork(options?: NetworkOptions): Promise<ConnectedClient> {
  const network = await startNetwork(options);
  const client = await connectClient(network.deployment);
  return {
    ...client,
    network,
    async stop() {
      await client.stop();
      await network.stop();
    },
  };
}
