import { log } from '../../../util/logger';
import type { ExpireUpdate } from '../../disappearing/rules';
import type { CallMedia } from '../media';
import type { Connection, OfferSignal } from './signals';

/**
 * We ring there; they ring here; somebody has answered; both hear each other; the connection is gone for
 * now; over.
 */
export type CallState =
  'offering' | 'ringing' | 'connecting' | 'accepted' | 'reconnecting' | 'ended';

export type EndReason =
  | 'hungUpHere'
  | 'hungUpThere'
  | 'busy'
  /** another device of ours has taken it, or declined it */
  | 'acceptedElsewhere'
  | 'declinedElsewhere'
  | 'unanswered'
  /** It stopped ringing here by itself. Our other devices may still take it. */
  | 'missed'
  /** the same person calls anew */
  | 'replaced'
  | 'failed';

/** What is known of the message that contained the offer. */
export interface OfferDetails {
  messageHash: string;
  expireDetails: ExpireUpdate | null;
  /** Rings even if we don't know the caller. */
  hasPhoneMark: boolean;
}

const MOST_UPDATES = 50;

/** One call, from the first ring to its end. `Calls` leads it. */
export class Call {
  state: CallState;
  endReason?: EndReason;
  /** what has gone wrong, for a call that has failed */
  error?: unknown;
  /** what was said to a call that rings here */
  choice?: 'accepted' | 'declined';
  connection?: Connection;
  media?: CallMedia;
  offer?: OfferSignal;
  offerDetails?: OfferDetails;
  /** Reserves a relay while the call rings. Resolves to undefined if that failed. */
  preparation?: Promise<Connection | undefined>;
  /** When the two first heard each other, by `performance.now()`. */
  connectedAt?: number;
  /** The chat is being deleted, so the call leaves no record there. */
  isUnrecorded = false;
  /** our offer may have arrived */
  isOffered = false;
  /** Our offer has reached the network. */
  isOfferSent = false;
  /** they have hung up, as somebody says while we hear each other */
  endsWithBreak = false;
  /** a second device of theirs has answered, too */
  hasLateAnswer = false;
  /** when the other side has sent the offer or answer that counts, in ms of the network's clock */
  theirTime = 0;
  /** theirs, dropped for our own */
  crossing?: Call;
  private waitingUpdates: Uint8Array[] = [];
  private isLinked = false;
  private limit?: ReturnType<typeof setTimeout>;

  constructor(
    /** changes when both call at once, and theirs counts */
    public id: bigint,
    readonly peer: string,
    readonly isIncoming: boolean,
    readonly isVideo: boolean,
  ) {
    this.state = isIncoming ? 'ringing' : 'offering';
  }

  get isOver(): boolean {
    return this.state === 'ended';
  }

  setLimit(ms: number | undefined, onReached: () => void = () => {}): void {
    clearTimeout(this.limit);
    this.limit = ms === undefined ? undefined : setTimeout(onReached, ms);
  }

  /** Keeps them until the connection knows the other side, which it may not before the user accepts. */
  takeUpdates(blobs: Uint8Array[]): void {
    if (this.isLinked) this.passOn(blobs);
    else this.waitingUpdates.push(...blobs.slice(0, MOST_UPDATES - this.waitingUpdates.length));
  }

  /** The connection has got the other side's offer or answer. */
  link(): void {
    this.isLinked = true;
    this.passOn(this.waitingUpdates.splice(0));
  }

  /** Theirs counts, although both have called. */
  becomeAnswerTo(theirs: Call): void {
    this.id = theirs.id;
    this.offer = theirs.offer;
    this.offerDetails = theirs.offerDetails;
    this.theirTime = theirs.theirTime;
    this.connection = undefined;
    this.crossing = undefined;
    this.waitingUpdates = theirs.waitingUpdates;
  }

  private passOn(updates: Uint8Array[]): void {
    for (const update of updates) {
      this.connection
        ?.takeUpdate(update)
        .catch(error => log.info('[dudizuz calls] an update of a call failed:', error));
    }
  }
}
