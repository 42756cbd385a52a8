import type { GroupPubkeyType } from '../../../shared/pub_key';
import type { RetrievedMessage } from '../../receiving/polling/retrieved_items';
import { stillToCome } from '../../still_to_come';

export const SwarmPollingGroupConfig = {
  /** After every poll of the group, also when it has brought nothing. */
  async handleGroupSharedConfigMessages(
    _groupConfigMessages: RetrievedMessage[],
    _groupPk: GroupPubkeyType,
  ): Promise<void> {
    stillToCome("taking over a group's configuration");
  },
};
