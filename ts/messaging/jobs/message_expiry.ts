import { stillToCome } from '../still_to_come';

/** This device has read the messages first: our swarm shall let go of them in time. */
export const UpdateMsgExpirySwarm = {
  async queueNewJobIfNeeded(_messageIds: string[]): Promise<void> {
    stillToCome('shortening the life of messages on the swarm');
  },
};

/** Another of our devices has read them first: they end here when they end there. */
export const FetchMsgExpirySwarm = {
  async queueNewJobIfNeeded(_messageIds: string[]): Promise<void> {
    stillToCome('asking the swarm when messages end');
  },
};
