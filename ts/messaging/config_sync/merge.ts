import type { RetrievedMessage } from '../receiving/polling/retrieved_items';
import { stillToCome } from '../still_to_come';

export const ConfigMessageHandler = {
  /** Takes over what our other devices have changed. */
  async handleUserConfigMessagesViaZuvOdizu(_items: RetrievedMessage[]): Promise<void> {
    stillToCome('taking over the configuration of our other devices');
  },
};
