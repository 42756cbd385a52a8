import { log } from '../../../util/logger';
import type { ExpireUpdate } from '../../disappearing/rules';
import type { CallMedia } from '../media';
import type { Connection, OfferSignal } from './signals';

/**
 * `offering`: we are calling. `ringing`: they are calling. `connecting`: somebody has accepted. `accepted`:
 * connected. `reconnecting`: the connection broke.
 */
type CallState = 'offering' | 'ringing' | 'connecting' | 'accepted' | 'reconnecting' | 'ended';

export type EndReason =
  | 'hungUpHere'
  | 'hungUpThere'
  | 'busy'
  /** Another device of ours has accepted or declined the call. */
  | 'acceptedElsewhere'
  | 'declinedElsewhere'
  | 'unanswered'
  /** The call rang on this device for too long. Our other devices may still accept it. */
  | 'missed'
  /** The same person has called again. */
  | 'replaced'
  | 'failed';

/** Details of the message with which the caller has started the call. */
export interface OfferDetails {
  messageHash: string;
  expireDetails: ExpireUpdate | null;
  /** True if the caller has marked the offer, so that the call rings even if we don't know the caller. */
  hasPhoneMark: boolean;
}

const MOST_UPDATES = 50;

/** One call, from the first ring to its end. `Calls` changes its state. */
export class Call {
  state: CallState;
  endReason?: EndReason;
  /** Why the call failed. */
  error?: unknown;
  /** The user's answer to an incoming call. */
  choice?: 'accepted' | 'declined';
  connection?: Connection;
  media?: CallMedia;
  offer?: OfferSignal;
  offerDetails?: OfferDetails;
  /**
   * While the call rings, prepares the connection and finds a relay server. Resolves to undefined if that
   * fails.
   */
  preparation?: Promise<Connection | undefined>;
  /** When the call was first connected, as a value of `performance.now()`. */
  connectedAt?: number;
  /** True if the chat is being deleted. The call is then not recorded there. */
  isUnrecorded = false;
  /** Set just before our offer is sent: from then on, it may reach the other side. */
  isOffered = false;
  /** Set when the network has confirmed that it has our offer. */
  isOfferSent = false;
  /**
   * The other side has hung up, but perhaps on a device that is not in the call. So the call ends only if its
   * connection breaks, too.
   */
  endsWithBreak = false;
  /** True if the other person has accepted the call on a second device, too. */
  hasLateAnswer = false;
  /** When the other side sent its offer or answer, in ms by the network's clock. */
  theirTime = 0;
  /** Their call to us, if both sides have called at once and our call is the one that is kept. */
  crossing?: Call;
  private waitingUpdates: Uint8Array[] = [];
  private isLinked = false;
  private limit?: ReturnType<typeof setTimeout>;

  constructor(
    /**
     * The id of the call. If both sides have called at once and their call is kept, it changes to the id of
     * their call.
     */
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

  /** Passes updates from the other side to the connection. Holds them back until `link` is called. */
  takeUpdates(blobs: Uint8Array[]): void {
    if (this.isLinked) this.passOn(blobs);
    else this.waitingUpdates.push(...blobs.slice(0, MOST_UPDATES - this.waitingUpdates.length));
  }

  /**
   * Passes on the updates that `takeUpdates` has held back. Call it once the connection has the other side's
   * offer or answer.
   */
  link(): void {
    this.isLinked = true;
    this.passOn(this.waitingUpdates.splice(0));
  }

  /** Turns our call into an answer to theirs, if both sides have called at once and theirs is kept. */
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
        .catch(error => log.info('[dudizuz calls] could not apply a connection update:', error));
    }
  }
}
