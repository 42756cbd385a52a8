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
 * If an earlier version could not read the message and showed a notice instead, returns whether the user has
 * read that notice. Otherwise returns undefined.
 */
export function getReplayedPlaceholder({ envelope }: Arrival): { wasRead: boolean } | undefined {
  return envelope instanceof SwarmDecodedEnvelope ? envelope.replayedPlaceholder : undefined;
}
