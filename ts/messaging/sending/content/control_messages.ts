/** Messages that the receiving application handles without showing them as texts. */
import { PellamService } from '../../../../protos';
import type { OutgoingUserProfile } from '../../../identity/outgoing_user_profile';
import { PubKey } from '../../../shared/pub_key';
import { TTL_DEFAULT } from '../../../util/constants';
import { ContentMessageNoProfile, type MessageParams } from './content_message';
import {
  DataMessageNoProfile,
  ExpirableMessageNoProfile,
  type ExpirableParams,
  type ProfileParams,
} from './data_message';

const { DataMessage, CallMessage: CallProto } = PellamService;

interface CallParams extends ExpirableParams {
  type: PellamService.CallMessage.Type;
  sdps?: string[];
  sdpMLineIndexes?: number[];
  sdpMids?: string[];
  /** The id of the call. */
  uuid: string;
}

export class CallMessage extends ExpirableMessageNoProfile {
  private readonly call: PellamService.CallMessage;

  constructor({ type, sdps, sdpMLineIndexes, sdpMids, uuid, ...params }: CallParams) {
    super(params);
    const needsSdps = type !== CallProto.Type.END_CALL && type !== CallProto.Type.PRE_OFFER;
    if (needsSdps && !sdps?.length) {
      throw new Error('sdps must be set unless this is a END_CALL type message');
    }
    if (!uuid) throw new Error('uuid must cannot be empty');
    this.call = new CallProto({ type, sdps, sdpMLineIndexes, sdpMids, uuid });
  }

  contentProto(): PellamService.Content {
    const content = this.makeDisappearingContentProto();
    content.callMessage = this.call;
    return content;
  }

  /**
   * The swarm keeps messages about calls only for a short time, whatever the timer of the conversation is.
   */
  override ttl(): number {
    return TTL_DEFAULT.CALL_MESSAGE;
  }
}

/** Notifies a contact that we have saved a file of theirs. */
export class DataExtractionNotificationMessage extends ExpirableMessageNoProfile {
  readonly referencedAttachmentTimestamp: number;

  constructor(params: ExpirableParams & { referencedAttachmentTimestamp: number }) {
    super(params);
    this.referencedAttachmentTimestamp = params.referencedAttachmentTimestamp;
    if (!this.referencedAttachmentTimestamp) {
      throw new Error('referencedAttachmentTimestamp must be set');
    }
  }

  contentProto(): PellamService.Content {
    const content = this.makeDisappearingContentProto();
    content.dataExtractionNotification = new PellamService.DataExtractionNotification({
      type: PellamService.DataExtractionNotification.Type.MEDIA_SAVED,
      timestamp: this.referencedAttachmentTimestamp,
    });
    return content;
  }
}

/**
 * Announces a new disappearing-message timer. Receivers take it from the timer by which this message itself
 * disappears.
 */
export class ExpirationTimerUpdateMessage extends DataMessageNoProfile {
  /** Only in copies for our own devices: the conversation that the copy belongs to. */
  readonly syncTarget: string | undefined;

  constructor(params: ExpirableParams & { syncTarget?: string | PubKey | null }) {
    super(params);
    this.syncTarget = params.syncTarget ? PubKey.cast(params.syncTarget).key : undefined;
  }

  dataProto(): PellamService.DataMessage {
    const { syncTarget } = this;
    const flags = DataMessage.Flags.EXPIRATION_TIMER_UPDATE;
    return new DataMessage(syncTarget ? { flags, syncTarget } : { flags });
  }
}

/** Accepts a message request. */
export class MessageRequestResponse extends ContentMessageNoProfile {
  readonly userProfile: OutgoingUserProfile | undefined;

  constructor(params: MessageParams & ProfileParams) {
    super(params);
    this.userProfile = params.userProfile ?? undefined;
  }

  contentProto(): PellamService.Content {
    const content = this.makeNonDisappearingContentProto();
    content.messageRequestResponse = new PellamService.MessageRequestResponse({
      isApproved: true,
      ...this.userProfile?.toProtobufDetails(),
    });
    return content;
  }
}

export class TypingMessage extends ContentMessageNoProfile {
  readonly isTyping: boolean;

  constructor(params: MessageParams & { isTyping: boolean }) {
    super(params);
    this.isTyping = params.isTyping;
  }

  contentProto(): PellamService.Content {
    const { STARTED, STOPPED } = PellamService.TypingMessage.Action;
    const content = this.makeNonDisappearingContentProto();
    content.typingMessage = new PellamService.TypingMessage({
      action: this.isTyping ? STARTED : STOPPED,
      timestamp: this.createAtNetworkTimestamp,
    });
    return content;
  }

  override ttl(): number {
    return TTL_DEFAULT.TYPING_MESSAGE;
  }
}

/** Asks the receivers to delete a message. */
export class UnsendMessage extends ContentMessageNoProfile {
  /**
   * Polling also returns this request to us. So the message is deleted here even if the application ended
   * before that.
   */
  override readonly isForUsToo = true;
  readonly author: string;
  readonly referencedMessageTimestamp: number;

  constructor(params: MessageParams & { author: string; referencedMessageTimestamp: number }) {
    super(params);
    this.author = params.author;
    this.referencedMessageTimestamp = params.referencedMessageTimestamp;
    const { referencedMessageTimestamp: timestamp } = this;
    if (!Number.isFinite(timestamp) || timestamp <= 0) {
      throw new Error('expected referencedMessageTimestamp to be a finite >=0 number');
    }
  }

  contentProto(): PellamService.Content {
    const content = this.makeNonDisappearingContentProto();
    content.unsendRequest = new PellamService.UnsendRequest({
      timestamp: this.referencedMessageTimestamp,
      author: this.author,
    });
    return content;
  }
}

export class ReadReceiptMessage extends ContentMessageNoProfile {
  /** The sending times of the messages that we have read. */
  readonly timestamps: number[];

  constructor(params: MessageParams & { timestamps: number[] }) {
    super(params);
    this.timestamps = params.timestamps;
  }

  contentProto(): PellamService.Content {
    const content = this.makeNonDisappearingContentProto();
    content.receiptMessage = new PellamService.ReceiptMessage({
      type: PellamService.ReceiptMessage.Type.READ,
      timestamp: this.timestamps,
    });
    return content;
  }
}
