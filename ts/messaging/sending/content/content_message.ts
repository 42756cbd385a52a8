/**
 * The base classes of all messages that we send. A message never changes after it was built, so it can be
 * encoded several times.
 */
import { PellamService } from '../../../../protos';
import { TTL_DEFAULT } from '../../../util/constants';

export interface MessageParams {
  /** The network's time in milliseconds. Receivers identify the message by this time. */
  createAtNetworkTimestamp: number;
  /** The id of the stored message whose status is to be updated, or a new UUID if there is none. */
  dbMessageIdentifier: string;
}

export abstract class Message {
  readonly createAtNetworkTimestamp: number;
  readonly dbMessageIdentifier: string;

  constructor({ createAtNetworkTimestamp, dbMessageIdentifier }: MessageParams) {
    if (!createAtNetworkTimestamp || createAtNetworkTimestamp <= 0) {
      throw new Error('Cannot set undefined createAtNetworkTimestamp or <=0');
    }
    if (!dbMessageIdentifier) {
      throw new Error('Every message needs an non-empty dbMessageIdentifier');
    }
    this.createAtNetworkTimestamp = createAtNetworkTimestamp;
    this.dbMessageIdentifier = dbMessageIdentifier;
  }
}

export abstract class ContentMessageNoProfile extends Message {
  /** Usually, this device ignores its own messages when a poll returns them. If true, it handles this one. */
  readonly isForUsToo: boolean = false;

  abstract contentProto(): PellamService.Content;

  plainTextBuffer(): Uint8Array {
    const content = this.contentProto();
    if (!content.sigTimestamp) {
      throw new Error('trying to build a ContentMessage without a sig timestamp is unsupported');
    }
    return PellamService.Content.encode(content).finish();
  }

  /** How long the swarm keeps the message, in milliseconds. */
  ttl(): number {
    return TTL_DEFAULT.CONTENT_MESSAGE;
  }

  makeNonDisappearingContentProto(): PellamService.Content {
    return new PellamService.Content({ sigTimestamp: this.createAtNetworkTimestamp });
  }
}
