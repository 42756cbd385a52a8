import { log } from '../../../util/logger';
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
  /** the same person calls anew */
  | 'replaced'
  | 'failed';

/** One call, from the first ring to its end. `Calls` leads it. */
export class Call {
  state: CallState;
  endReason?: EndReason;
  /** what has gone wrong, for a call that has failed */
  error?: unknown;
  /** what was said to a call that rings here */
  choice?: 'accepted' | 'declined';
  connection?: Connection;
  offer?: OfferSignal;
  /** of our answer, while it rings; nothing when it has failed */
  preparation?: Promise<Connection | undefined>;
  /** our offer may have arrived */
  isOffered = false;
  /** they have hung up, as somebody says while we hear each other */
  endsWithBreak = false;
  /** a second device of theirs has answered, too */
  hasLateAnswer = false;
  /** when the other side has sent the offer or answer that counts, in ms of the network's clock */
  theirTime = 0;
  /** theirs, dropped for our own */
  crossing?: Call;
  private waitingUpdates: Uint8Array[] = [];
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

  /** They may come before there is anything to update. */
  takeUpdates(blobs: Uint8Array[]): void {
    if (!this.connection) {
      this.waitingUpdates.push(...blobs);
      return;
    }
    for (const blob of blobs) {
      this.connection
        .takeUpdate(blob)
        .catch(error => log.info('[dudizuz calls] an update of a call came to nothing:', error));
    }
  }

  /** Theirs counts, although both have called. */
  becomeAnswerTo(theirs: Call): void {
    this.id = theirs.id;
    this.offer = theirs.offer;
    this.theirTime = theirs.theirTime;
    this.connection = undefined;
    this.crossing = undefined;
    this.waitingUpdates = theirs.waitingUpdates;
  }

  setConnection(connection: Connection): void {
    this.connection = connection;
    this.takeUpdates(this.waitingUpdates.splice(0));
  }
}
