import { PellamService } from '../../../../protos';
import { NetworkTime } from '../../../network/storage/network_time';
import { DURATION } from '../../../util/constants';
import type { RawMessage } from './raw_message';

/** Nodes differ by less, and people don't notice it. */
const TOLERANCE = 30 * DURATION.SECONDS;

/**
 * Dates a message anew if our clock was set right since it was written. Returns the same object otherwise, and for
 * the notices of groups, whose signatures hold for their first time only.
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
