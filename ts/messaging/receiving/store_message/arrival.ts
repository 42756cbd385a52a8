import type { MessageModel } from '../../messages/message';
import type { CleanDataMessage } from '../data_messages/clean';
import { type BaseDecodedEnvelope, SwarmDecodedEnvelope } from '../envelopes';

/** A message on its way into its conversation. */
export interface Arrival {
  /** not stored yet */
  model: MessageModel;
  message: CleanDataMessage;
  envelope: BaseDecodedEnvelope;
}

/** Of a message that an earlier version kept: people have seen that there is one. */
export function getReplayedPlaceholder({ envelope }: Arrival): { wasRead: boolean } | undefined {
  return envelope instanceof SwarmDecodedEnvelope ? envelope.replayedPlaceholder : undefined;
}
