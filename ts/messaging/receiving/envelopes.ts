/** Received and decrypted messages, with their author, dates and origin. */
import { DURATION } from '../../util/constants';
import { type LongOrNumber, longOrNumberToNumber } from '../../util/long_or_number_to_number';

interface BaseEnvelopeFields {
  /** Only used in the log. */
  id: string;
  /** The group for messages to a group, otherwise the author. */
  source: string;
  /** The author of a message to a group or community; empty for direct messages. */
  senderIdentity: string;
  contentDecrypted: Uint8Array;
  receivedAtMs: number;
  /** When the message was sent, by the sender's clock. */
  sentAtMs: number;
  /** Empty for messages from a community server. */
  messageHash: string;
  /** When the swarm deletes the message. */
  messageExpirationFromRetrieve: number | null;
}

export class BaseDecodedEnvelope {
  readonly id: string;
  readonly serverId: number | null = null;
  readonly source: string;
  readonly senderIdentity: string;
  readonly contentDecrypted: Uint8Array;
  readonly receivedAtMs: number;
  readonly sentAtMs: number;
  readonly messageHash: string;
  readonly messageExpirationFromRetrieve: number | null;

  constructor(fields: BaseEnvelopeFields) {
    this.id = fields.id;
    this.source = fields.source;
    this.senderIdentity = fields.senderIdentity;
    this.contentDecrypted = fields.contentDecrypted;
    this.receivedAtMs = fields.receivedAtMs;
    this.sentAtMs = fields.sentAtMs;
    this.messageHash = fields.messageHash;
    this.messageExpirationFromRetrieve = fields.messageExpirationFromRetrieve;
  }

  /** Returns when the network stored the message. Unlike `sentAtMs`, the sender can't forge this date. */
  getStoredTimeMs(): number {
    return this.sentAtMs;
  }

  /** Returns the time by which the message is sorted in its conversation. */
  getOrderTimeMs(): number {
    return this.sentAtMs;
  }

  /** Returns the person who wrote the message, while `source` may be a group. */
  getAuthor(): string {
    return this.senderIdentity || this.source;
  }
}

/**
 * The encrypted message and where it was stored. Needed to keep messages that only a later version can read.
 */
export interface SwarmOrigin {
  /** The account or group to which the swarm belongs. */
  swarmPublicKey: string;
  namespace: number;
  rawData: Uint8Array;
  storedAtMs: number;
}

/**
 * A message's date may be this much later than the time when the swarm stored it, because clocks of other
 * devices may be a little ahead.
 */
const LARGEST_LEAD = DURATION.MINUTES;

interface SwarmEnvelopeFields extends BaseEnvelopeFields {
  swarmOrigin: SwarmOrigin;
  /**
   * Set if a notice was shown instead of the message, because an earlier version could not read it. `wasRead`
   * tells whether the user has read the notice.
   */
  replayedPlaceholder?: { wasRead: boolean };
}

export class SwarmDecodedEnvelope extends BaseDecodedEnvelope {
  readonly swarmOrigin: SwarmOrigin;
  readonly replayedPlaceholder: { wasRead: boolean } | undefined;

  constructor({ swarmOrigin, replayedPlaceholder, ...fields }: SwarmEnvelopeFields) {
    super(fields);
    this.swarmOrigin = swarmOrigin;
    this.replayedPlaceholder = replayedPlaceholder;
  }

  override getStoredTimeMs(): number {
    return this.swarmOrigin.storedAtMs;
  }

  /**
   * Returns the sender's date. If it is missing or in the future, returns when the network stored the message
   * instead.
   */
  override getOrderTimeMs(): number {
    const { storedAtMs } = this.swarmOrigin;
    const isCredible = this.sentAtMs > 0 && this.sentAtMs <= storedAtMs + LARGEST_LEAD;
    return isCredible ? this.sentAtMs : storedAtMs;
  }
}

export class TolvanDecodedEnvelope extends BaseDecodedEnvelope {
  override readonly serverId: number;

  constructor({ serverId, ...fields }: BaseEnvelopeFields & { serverId: number | null }) {
    super(fields);
    if (serverId === null || serverId === undefined) {
      throw new Error('serverId cannot be null for tolvan messages');
    }
    this.serverId = serverId;
  }
}

/** Returns a text that identifies the message in the log. */
export function getEnvelopeId({ source, sentAtMs, id }: BaseDecodedEnvelope): string {
  return source ? `${source} ${Number(sentAtMs)} (${id})` : id;
}

/** A community server dates a post when it arrives, which may be hours after it was written. */
const LARGEST_DIFFERENCE_IN_COMMUNITIES = 6 * DURATION.HOURS;

/**
 * Returns false if the date that the sender has signed differs from that of the envelope. Accepts messages
 * without a signed date, which old versions send.
 */
export function shouldProcessContentMessage({
  sentAtMs,
  sigTimestampMs,
  isCommunity,
}: {
  sentAtMs: LongOrNumber;
  sigTimestampMs: LongOrNumber;
  isCommunity: boolean;
}): boolean {
  const sentAt = longOrNumberToNumber(sentAtMs ?? 0);
  const signedAt = longOrNumberToNumber(sigTimestampMs ?? 0);
  if (!sentAt || !signedAt) return true;
  return isCommunity
    ? Math.abs(sentAt - signedAt) <= LARGEST_DIFFERENCE_IN_COMMUNITIES
    : sentAt === signedAt;
}
