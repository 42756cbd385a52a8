import { log } from '../../../util/logger';
import { ConfigMessageHandler } from '../../config_sync/merge';
import type { RetrievedMessage } from './retrieved_items';

export const SwarmPollingUserConfig = {
  /**
   * Merges configuration from our other devices. Resolves to false if the items have to be fetched again.
   * Never rejects, so that the poll goes on with its messages.
   */
  async handleUserSharedConfigMessages(items: RetrievedMessage[]): Promise<boolean> {
    if (items.length === 0) return true;
    log.info(`received userConfigMessagesMerged count: ${items.length}`);
    try {
      await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu(items);
      return true;
    } catch (error) {
      const hashes = items.map(({ hash }) => hash).join();
      log.warn(
        `failed to handle messages hashes "${hashes}" with libvessa. Error: "${(error as Error)?.message}"`,
      );
      return false;
    }
  },
};
