import { PellamService } from '../../../../protos';
import { type ClockReading, NetworkTime } from '../../../network/storage/network_time';
import type { PubKey } from '../../../shared/pub_key';
import type { ContentMessageNoProfile } from './content_message';

/** An encoded message that is ready to be encrypted. Pending messages are stored in this form. */
export interface RawMessage {
  dbMessageIdentifier: string;
  /** The encoded content. */
  plainTextBuffer: Uint8Array;
  /** The account or group that receives the message. */
  device: string;
  /** In milliseconds. */
  ttl: number;
  namespace: number;
  /** When the message was created, by the network's clock, in milliseconds. */
  networkTimestampCreated: number;
  /**
   * The state of the clock when `networkTimestampCreated` was calculated. If the clock was wrong,
   * `correctTime` needs it to correct the message's time. Undefined if the application has restarted since.
   */
  clock?: ClockReading;
  /** Usually, this device ignores its own messages when a poll returns them. If true, it handles this one. */
  isForUsToo?: boolean;
}

const contents = new WeakMap<Uint8Array, PellamService.Content>();

/**
 * Returns the decoded content, which tells the kind of the message. Several rules of the queue need it, so it is
 * decoded only once. Don't change it.
 */
export function readContent({ plainTextBuffer }: RawMessage): Readonly<PellamService.Content> {
  const known = contents.get(plainTextBuffer);
  if (known) return known;
  const content = PellamService.Content.decode(plainTextBuffer);
  contents.set(plainTextBuffer, content);
  return content;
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
    isForUsToo: message.isForUsToo,
  };
}
