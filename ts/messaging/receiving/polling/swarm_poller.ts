import type { PubKey } from '../../../shared/pub_key';
import { stillToCome } from '../../still_to_come';

export class SwarmPolling {
  addGroupId(_groupPk: PubKey | string): void {
    stillToCome('asking the swarms');
  }

  removePubkey(_groupPk: PubKey | string, _reason: string): void {
    stillToCome('asking the swarms');
  }

  /** The next poll begins with the oldest messages. */
  async resetLastHashesForConversation(_convoId: string): Promise<void> {
    stillToCome('asking the swarms');
  }
}

const poller = new SwarmPolling();

export const getSwarmPollingInstance = () => poller;
