import { type ClockReading, NetworkTime } from '../../../network/storage/network_time';
import type { PubKey } from '../../../shared/pub_key';
import type { ContentMessageNoProfile } from './content_message';

/** A message ready to be encrypted; also how one that is not sent yet is stored. */
export interface RawMessage {
  dbMessageIdentifier: string;
  /** the encoded content */
  plainTextBuffer: Uint8Array;
  /** whose swarm it goes to: an account or a group */
  device: string;
  /** in milliseconds */
  ttl: number;
  namespace: number;
  /** in milliseconds of the network's clock */
  networkTimestampCreated: number;
  /** how that time was told; unknown after a restart */
  clock?: ClockReading;
}

export function toRawMessage(
  destination: PubKey,
  message: ContentMessageNoProfile,
  namespace: number,
): RawMessage {
  return {
    dbMessageIdentifier: message.dbMessageIdentifier,
    plainTextBuffer: message.plainTextBuffer(),
    device: destination.key,
    ttl: message.ttl(),
    namespace,
    networkTimestampCreated: message.createAtNetworkTimestamp,
    clock: NetworkTime.readClock(),
  };
}
