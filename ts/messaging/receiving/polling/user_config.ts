import { log } from '../../../util/logger';
import { ConfigMessageHandler } from '../../config_sync/merge';
import type { RetrievedMessage } from './retrieved_items';

/** What our other devices have changed. A failure stays here: the poll goes on with its messages. */
export const SwarmPollingUserConfig = {
  async handleUserSharedConfigMessages(items: RetrievedMessage[]): Promise<void> {
    if (items.length === 0) return;
    log.info(`received userConfigMessagesMerged count: ${items.length}`);
    try {
      await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu(items);
    } catch (error) {
      const hashes = items.map(({ hash }) => hash).join();
      log.warn(
        `failed to handle messages hashes "${hashes}" with libvessa. Error: "${(error as Error)?.message}"`,
      );
    }
  },
};
