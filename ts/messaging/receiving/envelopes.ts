/** A decrypted message on its way in: what it says, who wrote it, and where it came from. */
import { DURATION } from '../../util/constants';
import { type LongOrNumber, longOrNumberToNumber } from '../../util/long_or_number_to_number';

interface BaseEnvelopeFields {
  /** for the log */
  id: string;
  /** the conversation that it arrived under */
  source: string;
  /** who wrote it, in a group or a community; empty between two people */
  senderIdentity: string;
  contentDecrypted: Uint8Array;
  receivedAtMs: number;
  /** by the sender's clock */
  sentAtMs: number;
  /** empty for what comes from a community server */
  messageHash: string;
  /** when the swarm lets go of it */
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

  /** Returns when the network got the message, whatever its sender says. */
  getStoredTimeMs(): number {
    return this.sentAtMs;
  }

  /** Returns the time by which the message is ordered among others. */
  getOrderTimeMs(): number {
    return this.sentAtMs;
  }

  /** Asked for whatever depends on the person; `source` tells where the message belongs. */
  getAuthor(): string {
    return this.senderIdentity || this.source;
  }
}

/** What it takes to keep a message that cannot be understood yet. */
export interface SwarmOrigin {
  /** our account, or the group */
  swarmPublicKey: string;
  namespace: number;
  rawData: Uint8Array;
  storedAtMs: number;
}

/** Clocks of other devices may be a little ahead of the network's. */
const LARGEST_LEAD = DURATION.MINUTES;

interface SwarmEnvelopeFields extends BaseEnvelopeFields {
  swarmOrigin: SwarmOrigin;
  /** for a message that an earlier version kept: of the notice that stood for it */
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

  /** A message dated ahead would stay below all later ones, and one without a date above all others. */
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

/** For the log. */
export function getEnvelopeId({ source, sentAtMs, id }: BaseDecodedEnvelope): string {
  return source ? `${source} ${Number(sentAtMs)} (${id})` : id;
}

/** A server tells when a post reached it, which may be long after it was written. */
const LARGEST_DIFFERENCE_IN_COMMUNITIES = 6 * DURATION.HOURS;

/** The sender signs the time that the envelope names. Old senders did not. */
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
