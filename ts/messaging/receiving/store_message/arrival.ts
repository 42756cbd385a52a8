import type { MessageModel } from '../../messages/message';
import type { CleanDataMessage } from '../data_messages/clean';
import { type BaseDecodedEnvelope, SwarmDecodedEnvelope } from '../envelopes';

/** A received message that is about to be stored. */
export interface Arrival {
  model: MessageModel;
  message: CleanDataMessage;
  envelope: BaseDecodedEnvelope;
}

/**
 * Returns the state of the notice that was shown instead of the message because an earlier version could not
 * read it. Returns undefined if there was none.
 */
export function getReplayedPlaceholder({ envelope }: Arrival): { wasRead: boolean } | undefined {
  return envelope instanceof SwarmDecodedEnvelope ? envelope.replayedPlaceholder : undefined;
}
