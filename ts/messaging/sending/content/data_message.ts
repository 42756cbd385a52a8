/** Base classes of messages that can disappear, with and without our profile. */
import { PellamService } from '../../../../protos';
import type { OutgoingUserProfile } from '../../../identity/outgoing_user_profile';
import type { DisappearingMessageType } from '../../../shared/message_records';
import { DURATION, TTL_DEFAULT } from '../../../util/constants';
import { ContentMessageNoProfile, type MessageParams } from './content_message';

const { ExpirationType } = PellamService.Content;

export interface ExpirableParams extends MessageParams {
  expirationType?: DisappearingMessageType | null;
  /** In seconds. */
  expireTimer?: number | null;
}

export interface ProfileParams {
  userProfile?: OutgoingUserProfile | null;
}

export abstract class ExpirableMessageNoProfile extends ContentMessageNoProfile {
  readonly expirationType: DisappearingMessageType;
  readonly expireTimerSeconds: number | undefined;

  constructor(params: ExpirableParams) {
    super(params);
    this.expirationType = params.expirationType ?? 'unknown';
    this.expireTimerSeconds = params.expireTimer ?? undefined;
  }

  /** Encodes the message with its timer. A timer of zero means that the message does not disappear. */
  makeDisappearingContentProto(): PellamService.Content {
    const content = this.makeNonDisappearingContentProto();
    content.expirationType = toWireType(this.expirationType);
    if (this.expireTimerSeconds !== undefined && this.expireTimerSeconds >= 0) {
      content.expirationTimer = this.expireTimerSeconds;
    }
    return content;
  }

  /**
   * Returns how long the swarm keeps the message, in milliseconds. Delete-after-read messages have the
   * default time, since their timer starts only when they are read.
   */
  override ttl(): number {
    const { expirationType, expireTimerSeconds: timer = 0 } = this;
    const isCounting = expirationType === 'deleteAfterSend' && timer > 0;
    return isCounting ? timer * DURATION.SECONDS : TTL_DEFAULT.CONTENT_MESSAGE;
  }
}

export abstract class DataMessageNoProfile extends ExpirableMessageNoProfile {
  abstract dataProto(): PellamService.DataMessage;

  contentProto(): PellamService.Content {
    const content = this.makeDisappearingContentProto();
    content.dataMessage = this.dataProto();
    return content;
  }
}

/** Adds our profile, so that receivers learn our name and picture. */
export abstract class DataMessageWithProfile extends DataMessageNoProfile {
  readonly userProfile: OutgoingUserProfile | undefined;

  constructor(params: ExpirableParams & ProfileParams) {
    super(params);
    this.userProfile = params.userProfile ?? undefined;
  }

  makeDataProtoWithProfile(): PellamService.DataMessage {
    const { profile, profileKey } = this.userProfile?.toProtobufDetails() ?? {};
    if (profile && profileKey) return new PellamService.DataMessage({ profile, profileKey });
    return new PellamService.DataMessage(profile?.displayName ? { profile } : {});
  }
}

function toWireType(type: DisappearingMessageType): PellamService.Content.ExpirationType {
  if (type === 'deleteAfterSend') return ExpirationType.DELETE_AFTER_SEND;
  return type === 'deleteAfterRead' ? ExpirationType.DELETE_AFTER_READ : ExpirationType.UNKNOWN;
}
