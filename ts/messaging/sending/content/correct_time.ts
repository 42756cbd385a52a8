import { PellamService } from '../../../../protos';
import { NetworkTime } from '../../../network/storage/network_time';
import { DURATION } from '../../../util/constants';
import type { RawMessage } from './raw_message';

/** Smaller errors are not corrected: they are within the differences between the nodes' clocks. */
const TOLERANCE = 30 * DURATION.SECONDS;

/**
 * Returns a copy with the correct time if our clock has been corrected since the message was written;
 * otherwise the same object. Never changes group updates, because their signatures include the time.
 */
export function correctTime(message: RawMessage): RawMessage {
  const error = message.clock ? NetworkTime.getErrorOf(message.clock) : 0;
  if (Math.abs(error) < TOLERANCE) return message;
  const content = PellamService.Content.decode(message.plainTextBuffer);
  if (content.dataMessage?.groupUpdateMessage) return message;
  const networkTimestampCreated = message.networkTimestampCreated - error;
  content.sigTimestamp = networkTimestampCreated;
  const plainTextBuffer = PellamService.Content.encode(content).finish();
  const clock = NetworkTime.readClock();
  return { ...message, clock, networkTimestampCreated, plainTextBuffer };
}
