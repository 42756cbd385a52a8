/**
 * The rules of calls between two people who may have several devices each. Signals arrive late, in any
 * order, or never; in the end both sides agree. There is one call at a time.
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

/** Unanswered, and how old an offer may be that still rings. */
export const LONGEST_RINGING = 90 * DURATION.SECONDS;
/** A single timer would stand still while the computer sleeps. */
const RINGING_CHECK_PERIOD = DURATION.SECONDS;
const LONGEST_CONNECTING = 45 * DURATION.SECONDS;
/** A break is noticed after some seconds: within a minute whoever is left alone is free again. */
const LONGEST_BREAK = 45 * DURATION.SECONDS;

/** What the rules need from outside. */
export interface CallsHost {
  /** The last resort are relays that take longer. */
  connect(call: Call, events: ConnectionEvents, isLastResort: boolean): Promise<Connection>;
  /** False when the signal was lost. `isWanted` is asked until it leaves. */
  send(peer: string, callId: bigint, signal: Signal, isWanted?: () => boolean): Promise<boolean>;
  tellOurDevices(peer: string, callId: bigint, choice: 'accepted' | 'declined'): void;
  /** Never fails. Who may not ring learns nothing of us. */
  mayRing(call: Call): Promise<boolean>;
  changed(call: Call): void;
  /** A call that may ring, but has come too late or while we were busy. Never fails. */
  missed(call: Call, isBusy: boolean): Promise<void>;
  /** Another device of ours has taken a call that does not ring here any more, so it was not missed. */
  takenElsewhere(callId: bigint): void;
  /** in ms of the network's clock */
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

  /** Not while there is a call. */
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
      this.hangUp(call, call.choice === 'declined' ? 'declined' : 'normal');
      // they may have dropped theirs for ours, or we theirs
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

  /** Resolves when the signal has had its effect. */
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

  /** Another device of ours has accepted or declined it. */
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
      // what seems lost may have arrived
      if (!isSent && call.state === 'connecting') throw new Error('The answer was lost');
    } catch (error) {
      this.end(call, 'failed', error);
    }
  }

  /** The only place that hands an offer to a connection. */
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
      this.end(call, 'failed', new Error('No connection came about'));
    });
    this.host.changed(call);
  }

  /** Returns undefined if the call has ended meanwhile, or goes on under another id. */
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

  /** Falls back to the relays of the last resort. */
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
      this.end(call, 'failed', new Error('The connection did not come back'));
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
      // where it stands, it was this device that they have connected to
      if (call.state === 'ringing' || call.state === 'connecting') {
        this.end(call, 'acceptedElsewhere');
      }
    } else if (call.state === 'offering' && kind === 'busy') {
      this.end(call, 'busy');
    } else if (!call.offer && call.state !== 'offering' && kind !== 'normal') {
      // said by another device than the one that has answered
    } else if (call.state === 'accepted') {
      // so might this have been: whoever we hear closes the connection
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

  /** Finds a relay meanwhile, so that accepting connects at once. */
  private ring(call: Call): void {
    this.current = call;
    this.host.changed(call);
    this.limitRinging(call, Math.min(call.theirTime, this.host.now()) + LONGEST_RINGING);
    call.preparation = this.connect(call, one => one.prepareRelay()).catch(error => {
      log.info('[dudizuz calls] no relay for a ringing call yet:', error);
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

  /** Whoever we have a call with calls us. True when that changes nothing but the call there is. */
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
    if (isNewer && !isLate && current.state !== 'accepted') this.end(current, 'replaced');
    return false;
  }

  /** Both have called at once: our call goes on as theirs. */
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
