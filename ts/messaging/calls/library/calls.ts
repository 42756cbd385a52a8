/**
 * The rules of calls between two people, who may have several devices each. Both sides have to agree in the
 * end, although signals arrive late, in any order, or never. A device has at most one call at a time.
 */
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { Call, type EndReason, type OfferDetails } from './call';
import { EarlySignals } from './early_signals';
import {
  type Connection,
  type ConnectionEvents,
  type HangupKind,
  NoRelayError,
  type OfferSignal,
  type Signal,
} from './signals';

/** How long a call rings. An offer that arrives later than this does not ring at all. */
const LONGEST_RINGING = 90 * DURATION.SECONDS;
/** How often the clock is checked while a call rings. A single timer would stop while the computer sleeps. */
const RINGING_CHECK_PERIOD = DURATION.SECONDS;
const LONGEST_CONNECTING = 45 * DURATION.SECONDS;
/**
 * If a broken connection does not come back within this time, the call ends. The browser reports a break only
 * after some seconds, so a lost call ends within a minute.
 */
const LONGEST_BREAK = 45 * DURATION.SECONDS;

/** The functions of the application that `Calls` needs. */
interface CallsHost {
  /** Opens a connection. With `isLastResort`, also uses the slower relays over TCP and TLS. */
  connect(call: Call, events: ConnectionEvents, isLastResort: boolean): Promise<Connection>;
  /** Resolves to false if the signal was not sent. Does not send it once `isWanted` returns false. */
  send(peer: string, callId: bigint, signal: Signal, isWanted?: () => boolean): Promise<boolean>;
  tellOurDevices(peer: string, callId: bigint, choice: 'accepted' | 'declined'): void;
  /** Resolves to true if an incoming call may ring. If not, the caller gets no answer. Never rejects. */
  mayRing(call: Call): Promise<boolean>;
  changed(call: Call): void;
  /**
   * Records a missed call. `mayRing` has allowed it, but it came too late or during another call. Never
   * rejects.
   */
  missed(call: Call, isBusy: boolean): Promise<void>;
  /** Removes a missed call that another device of ours has answered. */
  takenElsewhere(callId: bigint): void;
  /** The network's time in ms. */
  now(): number;
}

type Preparation = (connection: Connection) => Promise<void>;

export class Calls {
  current: Call | undefined;
  private readonly early = new EarlySignals();
  private readonly examined = new Set<bigint>();
  private readonly over = new Set<bigint>();

  constructor(private readonly host: CallsHost) {}

  isOver(callId: bigint): boolean {
    return this.over.has(callId);
  }

  /** Calls somebody. Returns undefined if there is a call already. */
  start(peer: string, isVideo: boolean): Call | undefined {
    if (this.current) return undefined;
    const id = crypto.getRandomValues(new BigInt64Array(1))[0];
    const call = new Call(id, peer, false, isVideo);
    this.current = call;
    call.setLimit(LONGEST_RINGING, () => this.end(call, 'unanswered'));
    this.host.changed(call);
    void this.offer(call);
    return call;
  }

  accept(call: Call): void {
    if (call.state !== 'ringing') return;
    call.choice = 'accepted';
    this.host.tellOurDevices(call.peer, call.id, 'accepted');
    void this.answer(call);
  }

  decline(call: Call): void {
    if (call.state !== 'ringing') return;
    call.choice = 'declined';
    this.host.tellOurDevices(call.peer, call.id, 'declined');
    this.end(call, 'hungUpHere');
  }

  end(call: Call, reason: EndReason, error?: unknown): void {
    if (call.isOver) return;
    const isOursToTell = ['hungUpHere', 'unanswered', 'busy', 'failed'].includes(reason);
    if (isOursToTell && (call.offer || call.isOffered)) {
      // If the user has declined or not answered the call, send "declined". "normal" would also end the call
      // if another device of ours has just answered it.
      const isDeclined = call.choice === 'declined' || (call.isIncoming && reason === 'unanswered');
      this.hangUp(call, isDeclined ? 'declined' : 'normal');
      // Both sides have called at once. We don't know which call the other side has kept, so hang up both.
      if (call.crossing) this.hangUp(call.crossing, 'normal');
    }
    call.state = 'ended';
    call.endReason = reason;
    call.error = error;
    call.setLimit(undefined);
    call.connection?.close();
    call.media?.close();
    this.over.add(call.id);
    if (this.current === call) this.current = undefined;
    this.host.changed(call);
  }

  /** Handles a signal from another person. */
  async receive(
    peer: string,
    callId: bigint,
    signal: Signal,
    sentAt: number,
    offerDetails?: OfferDetails,
  ): Promise<void> {
    if (this.over.has(callId)) return;
    if (signal.type === 'offer') {
      const call = new Call(callId, peer, true, signal.isVideo);
      Object.assign(call, { offer: signal, offerDetails, theirTime: sentAt });
      await this.examine(call);
      return;
    }
    const call = this.current;
    if (call?.id === callId && call.peer === peer) {
      if (signal.type === 'answer') this.takeAnswer(call, signal.blob, sentAt);
      else if (signal.type === 'updates') call.takeUpdates(signal.blobs);
      else this.takeHangup(call, signal.kind);
    } else if (signal.type === 'updates') {
      this.early.keepUpdates(peer, callId, signal.blobs);
    } else if (signal.type === 'hangup' && signal.kind !== 'busy') {
      this.early.keepEnd(peer, callId, signal.kind === 'accepted' ? 'taken' : 'hungUp');
    }
  }

  /** Called if another device of ours reports that it has accepted or declined a call. */
  receiveFromOurselves(callId: bigint, choice: 'accepted' | 'declined'): void {
    const call = this.current;
    if (call?.id !== callId) {
      if (!this.over.has(callId)) this.early.keepEnd('', callId, 'taken');
      this.host.takenElsewhere(callId);
    } else if (call.state === 'ringing') {
      this.end(call, choice === 'accepted' ? 'acceptedElsewhere' : 'declinedElsewhere');
    }
  }

  private async offer(call: Call): Promise<void> {
    const { id } = call;
    const isWanted = () => !call.isOver && call.id === id;
    try {
      const connection = await this.connect(call, one => one.prepareOffer());
      if (!connection) return;
      call.isOffered = true;
      const offer: OfferSignal = {
        type: 'offer',
        isVideo: call.isVideo,
        blob: connection.describe(),
      };
      const isSent = await this.host.send(call.peer, id, offer, isWanted);
      call.isOfferSent ||= isSent;
      if (isSent || !isWanted() || call.state !== 'offering') return;
      if (call.crossing) this.takeOver(call, call.crossing);
      else throw new Error('The offer was lost');
    } catch (error) {
      if (isWanted()) this.end(call, 'failed', error);
    }
  }

  private async answer(call: Call): Promise<void> {
    const { id } = call;
    this.beginConnecting(call);
    try {
      const connection = await this.prepareAnswer(call);
      if (!connection) return;
      call.link();
      const answer: Signal = { type: 'answer', blob: connection.describe() };
      const isSent = await this.host.send(call.peer, id, answer);
      // Our answer may have reached the caller although `send` reports a failure. Then the call is connected
      // by now.
      if (!isSent && call.state === 'connecting') throw new Error('The answer was lost');
    } catch (error) {
      this.end(call, 'failed', error);
    }
  }

  /**
   * Prepares a connection that answers the call. Call it only after the user has accepted, because the
   * connection then contacts the caller.
   */
  private async prepareAnswer(call: Call): Promise<Connection | undefined> {
    const prepare = (connection: Connection) => connection.prepareAnswer(call.offer!.blob);
    const connection = await call.preparation;
    return connection
      ? this.prepare(call, connection, prepare, false)
      : this.connect(call, prepare);
  }

  private beginConnecting(call: Call): void {
    call.state = 'connecting';
    call.setLimit(LONGEST_CONNECTING, () => {
      this.end(call, 'failed', new Error('Connecting timed out'));
    });
    this.host.changed(call);
  }

  /**
   * Opens a connection for the call. Returns undefined if the call has ended or got another id before the
   * connection was open.
   */
  private async connect(
    call: Call,
    prepare: Preparation,
    isLastResort = false,
  ): Promise<Connection | undefined> {
    const { id } = call;
    const isCurrent = () => !call.isOver && call.id === id;
    const events: ConnectionEvents = {
      stands: () => isCurrent() && this.noteConnection(call),
      breaks: () => isCurrent() && this.noteBreak(call),
      closed: () => isCurrent() && this.end(call, 'hungUpThere'),
      updates: blobs => {
        if (isCurrent()) void this.host.send(call.peer, id, { type: 'updates', blobs });
      },
    };
    const connection = await this.host.connect(call, events, isLastResort);
    if (!isCurrent()) {
      connection.close();
      return undefined;
    }
    call.connection = connection;
    return this.prepare(call, connection, prepare, isLastResort);
  }

  /**
   * Prepares a connection. If no relay answers, opens another connection that also uses the slower relays
   * over TCP and TLS.
   */
  private async prepare(
    call: Call,
    connection: Connection,
    prepare: Preparation,
    isLastResort: boolean,
  ): Promise<Connection | undefined> {
    const { id } = call;
    const isCurrent = () => !call.isOver && call.id === id;
    try {
      await prepare(connection);
      return isCurrent() ? connection : undefined;
    } catch (error) {
      if (!isCurrent()) return undefined;
      if (isLastResort || !(error instanceof NoRelayError)) throw error;
      connection.close();
      return this.connect(call, prepare, true);
    }
  }

  private noteConnection(call: Call): void {
    if (call.state !== 'connecting' && call.state !== 'reconnecting') return;
    call.state = 'accepted';
    call.setLimit(undefined);
    if (call.hasLateAnswer) this.hangUp(call, 'accepted');
    this.host.changed(call);
  }

  private noteBreak(call: Call): void {
    if (call.state !== 'accepted') return;
    if (call.endsWithBreak) {
      this.end(call, 'hungUpThere');
      return;
    }
    call.state = 'reconnecting';
    call.setLimit(LONGEST_BREAK, () => {
      this.end(call, 'failed', new Error('Reconnecting timed out'));
    });
    this.host.changed(call);
  }

  private takeAnswer(call: Call, answer: Uint8Array, sentAt: number): void {
    if (call.offer || !call.connection) return;
    if (call.state !== 'offering') {
      call.hasLateAnswer = true;
      if (call.state === 'accepted') this.hangUp(call, 'accepted');
      return;
    }
    call.theirTime = sentAt;
    this.beginConnecting(call);
    call.connection.takeAnswer(answer).then(
      () => call.link(),
      error => this.end(call, 'failed', error),
    );
  }

  private takeHangup(call: Call, kind: HangupKind): void {
    if (kind === 'accepted') {
      // The caller is connected to one of our devices, and tells all of them. If it is this one, the call
      // goes on.
      if (call.state === 'ringing' || call.state === 'connecting') {
        this.end(call, 'acceptedElsewhere');
      }
    } else if (call.state === 'offering' && kind === 'busy') {
      this.end(call, 'busy');
    } else if (!call.offer && call.state !== 'offering' && kind !== 'normal') {
      // Ignore this signal: one of their other devices has declined or was busy, but the one that answered
      // stays in the call.
    } else if (call.state === 'accepted') {
      // Don't end the call yet: the hang-up may come from a device that is not in the call. If the device in
      // the call has hung up, the connection breaks as well, and then the call ends.
      call.endsWithBreak = true;
    } else {
      this.end(call, 'hungUpThere');
    }
  }

  private async examine(call: Call): Promise<void> {
    const { id, peer } = call;
    if (this.current?.id === id || this.examined.has(id)) return;
    this.examined.add(id);
    const mayRing = await this.host.mayRing(call);
    this.examined.delete(id);
    const isTaken = this.early.take('', id) !== undefined;
    const kept = this.early.take(peer, id);
    call.takeUpdates(kept?.updates ?? []);
    const isLate = kept?.end === 'hungUp' || this.host.now() - call.theirTime > LONGEST_RINGING;
    if (mayRing && !isTaken && kept?.end !== 'taken') {
      if (this.current?.peer === peer && this.settle(this.current, call, isLate)) return;
      if (!isLate && !this.current) {
        this.ring(call);
        return;
      }
      if (!isLate) this.hangUp(call, 'busy');
      this.over.add(id);
      await this.host.missed(call, !isLate);
    }
    this.over.add(id);
  }

  /** Lets a call ring. Meanwhile finds a relay, so that the call connects as soon as the user accepts. */
  private ring(call: Call): void {
    this.current = call;
    this.host.changed(call);
    this.limitRinging(call, Math.min(call.theirTime, this.host.now()) + LONGEST_RINGING);
    call.preparation = this.connect(call, one => one.prepareRelay()).catch(error => {
      log.info(
        '[dudizuz calls] found no relay while ringing, trying again after accepting:',
        error,
      );
      call.connection?.close();
      call.connection = undefined;
      return undefined;
    });
  }

  private limitRinging(call: Call, end: number): void {
    if (call.state !== 'ringing') return;
    if (this.host.now() > end) this.end(call, 'missed');
    else call.setLimit(RINGING_CHECK_PERIOD, () => this.limitRinging(call, end));
  }

  /**
   * Handles an offer from the person with whom we already have a call. Returns true if the offer needs no
   * further handling.
   */
  private settle(current: Call, call: Call, isLate: boolean): boolean {
    const isCrossing = !current.isIncoming && call.theirTime <= current.theirTime;
    if (current.state === 'offering' || isCrossing) {
      const isTheirs = current.state === 'offering' && (!current.isOffered || call.id > current.id);
      if (isTheirs && !isLate) {
        this.takeOver(current, call);
        return true;
      }
      if (!isLate) current.crossing = call;
      this.over.add(call.id);
      this.host.tellOurDevices(call.peer, call.id, 'accepted');
      return true;
    }
    const isNewer = call.theirTime > current.theirTime;
    // If they have hung up, the connection is probably broken, but the browser has not noticed it yet.
    const isAlive = current.state === 'accepted' && !current.endsWithBreak;
    if (isNewer && !isLate && !isAlive) this.end(current, 'replaced');
    return false;
  }

  /** Both sides have called each other at the same time: drops our call and answers theirs. */
  private takeOver(current: Call, theirs: Call): void {
    this.over.add(current.id);
    this.over.delete(theirs.id);
    current.connection?.close();
    current.becomeAnswerTo(theirs);
    this.host.tellOurDevices(current.peer, current.id, 'accepted');
    void this.answer(current);
  }

  private hangUp({ peer, id }: Call, kind: HangupKind): void {
    void this.host.send(peer, id, { type: 'hangup', kind });
  }
}
