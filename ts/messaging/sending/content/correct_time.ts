import { PellamService } from '../../../../protos';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { getCutOff } from '../../groups/cut_offs';
import type { RawMessage } from './raw_message';

/** Smaller errors are not corrected: they are within the differences between the nodes' clocks. */
const TOLERANCE = 30 * DURATION.SECONDS;

/**
 * Returns a copy with the correct time if our clock has been corrected since the message was written;
 * otherwise the same object.
 */
export function correctTime(message: RawMessage): RawMessage {
  const error = message.clock ? NetworkTime.getErrorOf(message.clock) : 0;
  const isRight = Math.abs(error) < TOLERANCE;
  return isRight ? message : changeTime(message, message.networkTimestampCreated - error);
}

/**
 * Gives a message the current time if an admin has cleared the group since it was written. Members ignore
 * older messages.
 */
export async function dateAfterCutOff(message: RawMessage): Promise<RawMessage> {
  const { device, networkTimestampCreated } = message;
  if (!PubKey.is03Pubkey(device) || networkTimestampCreated > (await getCutOff(device))) {
    return message;
  }
  return changeTime(message, NetworkTime.now());
}

/** Never changes group updates, because their signatures include the time. */
function changeTime(message: RawMessage, networkTimestampCreated: number): RawMessage {
  const content = PellamService.Content.decode(message.plainTextBuffer);
  if (content.dataMessage?.groupUpdateMessage) return message;
  content.sigTimestamp = networkTimestampCreated;
  const plainTextBuffer = PellamService.Content.encode(content).finish();
  const clock = NetworkTime.readClock();
  return { ...message, clock, networkTimestampCreated, plainTextBuffer };
}
