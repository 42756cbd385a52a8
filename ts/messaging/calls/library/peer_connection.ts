/**
 * A WebRTC connection for sound and video. All data goes through relay servers, so that neither side learns
 * the other's network address. Sound and video are both negotiated at the start, so switching devices needs
 * no new negotiation.
 */
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { type Connection, type ConnectionEvents, NoRelayError } from './signals';
import { decodeDescription, decodeUpdate, encodeDescription, encodeUpdate } from './wire_form';

export type MediaKind = 'audio' | 'video';

interface MediaEvents extends ConnectionEvents {
  /** The other side has switched its camera on or off. */
  cameraChanged(isOn: boolean): void;
  /** A stream has arrived. It may carry no sound or picture yet. */
  arrives(kind: MediaKind, stream: MediaStream): void;
}

/** After this time, a relay is given up. Those that work usually answer within a second. */
const LONGEST_WAIT_FOR_RELAY = 8 * DURATION.SECONDS;
/** Relay addresses that are found within this time are sent to the other side in one update. */
const UPDATE_DELAY = 200;
/** How long a broken connection may recover by itself before it is restarted. */
const PAUSE_BEFORE_RESTART = 2 * DURATION.SECONDS;
/** Gives the other side time to respond before the connection is restarted once more. */
const PAUSE_BETWEEN_RESTARTS = 8 * DURATION.SECONDS;

export class PeerConnection implements Connection {
  private readonly browser: RTCPeerConnection;
  private readonly channel: RTCDataChannel;
  private readonly tracks: Record<MediaKind, MediaStreamTrack | null> = {
    audio: null,
    video: null,
  };
  /** How often the connection was restarted. Responses of the other side to earlier restarts are ignored. */
  private round = 0;
  private restart?: ReturnType<typeof setTimeout>;
  private candidates: RTCIceCandidate[] = [];
  private isDescribed = false;
  private isClosed = false;
  private readonly configuration: RTCConfiguration;

  constructor(
    iceServers: RTCIceServer[],
    private readonly events: MediaEvents,
  ) {
    this.configuration = { iceServers, iceTransportPolicy: 'relay', bundlePolicy: 'max-bundle' };
    // With this pool, the browser reserves a relay before there is an offer or an answer.
    this.browser = new RTCPeerConnection({ ...this.configuration, iceCandidatePoolSize: 1 });
    this.browser.onconnectionstatechange = () => this.follow();
    this.browser.onicecandidate = ({ candidate }) => {
      if (candidate) this.collect(candidate);
    };
    this.browser.ontrack = ({ track }) => {
      events.arrives(track.kind as MediaKind, new MediaStream([track]));
    };
    this.channel = this.browser.createDataChannel('camera', { negotiated: true, id: 0 });
    this.channel.onopen = () => this.tellCamera();
    this.channel.onmessage = ({ data }) => events.cameraChanged(data === 'on');
    this.channel.onclose = () => {
      if (!this.isClosed) events.closed();
    };
  }

  async prepareOffer(): Promise<void> {
    this.browser.addTransceiver('audio');
    this.browser.addTransceiver('video');
    this.applyTracks();
    await this.findRelay();
  }

  /** Checks that a relay answers, with a temporary connection that has no other side. */
  async prepareRelay(): Promise<void> {
    const probe = new RTCPeerConnection(this.configuration);
    probe.createDataChannel('probe');
    try {
      await describeWithRelay(probe);
    } finally {
      probe.close();
    }
  }

  async prepareAnswer(offer: Uint8Array): Promise<void> {
    await this.browser.setRemoteDescription({ type: 'offer', sdp: decodeDescription(offer) });
    for (const transceiver of this.browser.getTransceivers()) transceiver.direction = 'sendrecv';
    this.applyTracks();
    await this.findRelay();
  }

  describe(): Uint8Array {
    // Let the calling side start the encryption. Otherwise, if two devices accept the call, the second one
    // would disturb the connection with the first.
    return encodeDescription(this.takeDescription().replaceAll('setup:actpass', 'setup:active'));
  }

  async takeAnswer(answer: Uint8Array): Promise<void> {
    await this.browser.setRemoteDescription({ type: 'answer', sdp: decodeDescription(answer) });
  }

  async takeUpdate(blob: Uint8Array): Promise<void> {
    const update = decodeUpdate(blob);
    if (this.isClosed) return;
    if ('candidate' in update) await this.browser.addIceCandidate(update.candidate);
    else if (update.description.type === 'answer') {
      if (update.round === this.round) {
        await this.browser.setRemoteDescription(update.description);
      }
    } else {
      await this.browser.setRemoteDescription(update.description);
      await this.findRelay();
      const description = { type: 'answer' as const, sdp: this.takeDescription() };
      this.events.updates([encodeUpdate({ round: update.round, description })]);
    }
  }

  /** Replaces the current track; null removes it. */
  setTrack(kind: MediaKind, track: MediaStreamTrack | null): void {
    this.tracks[kind] = track;
    this.applyTracks();
    if (kind === 'video') this.tellCamera();
  }

  close(): void {
    this.isClosed = true;
    clearTimeout(this.restart);
    this.browser.close();
  }

  private applyTracks(): void {
    if (this.isClosed) return;
    for (const { sender, receiver } of this.browser.getTransceivers()) {
      const track = this.tracks[receiver.track.kind as MediaKind];
      if (sender.track === track) continue;
      sender
        .replaceTrack(track)
        .catch(error => log.warn('[dudizuz calls] could not replace a track:', error));
    }
  }

  /** Tells the other side whether our camera is on, since the browser does not. */
  private tellCamera(): void {
    if (this.channel.readyState === 'open') this.channel.send(this.tracks.video ? 'on' : 'off');
  }

  private async findRelay(): Promise<void> {
    this.isDescribed = false;
    this.candidates = [];
    await describeWithRelay(this.browser);
  }

  /**
   * Returns our offer or answer with the relays found so far. Relays that are found later are sent as
   * updates.
   */
  private takeDescription(): string {
    this.isDescribed = true;
    this.candidates = [];
    return this.browser.localDescription?.sdp ?? '';
  }

  private collect(candidate: RTCIceCandidate): void {
    this.candidates.push(candidate);
    if (!this.isDescribed || this.candidates.length > 1) return;
    setTimeout(() => {
      const blobs = this.candidates.splice(0).map(one => encodeUpdate({ candidate: one.toJSON() }));
      if (!this.isClosed && blobs.length > 0) this.events.updates(blobs);
    }, UPDATE_DELAY);
  }

  private follow(): void {
    const { connectionState, localDescription } = this.browser;
    if (connectionState === 'connected') {
      clearTimeout(this.restart);
      this.restart = undefined;
      this.events.stands();
    } else if (connectionState === 'disconnected' || connectionState === 'failed') {
      // Until the call has been connected once, `Calls` ignores this event: the other side may only need more
      // time.
      this.events.breaks();
      // The event may have ended the call, and closed this connection.
      if (this.isClosed || localDescription?.type !== 'offer') return;
      this.restart ??= setTimeout(() => this.startAnew(), PAUSE_BEFORE_RESTART);
    }
  }

  /** Restarts the connection until it is back, each time with the relays that answer. */
  private async startAnew(): Promise<void> {
    this.restart = setTimeout(() => this.startAnew(), PAUSE_BETWEEN_RESTARTS);
    const round = ++this.round;
    try {
      this.browser.restartIce();
      await this.findRelay();
      const description = { type: 'offer' as const, sdp: this.takeDescription() };
      if (round === this.round) this.events.updates([encodeUpdate({ round, description })]);
    } catch (error) {
      log.info('[dudizuz calls] could not restart the connection:', error);
    }
  }
}

/**
 * Creates our description of the connection. Waits only until it contains the first relay, because a relay
 * that does not answer would delay the call.
 */
async function describeWithRelay(browser: RTCPeerConnection): Promise<void> {
  const firstRelay = new Promise<void>((resolve, reject) => {
    const note = ({ candidate }: RTCPeerConnectionIceEvent) =>
      candidate ? resolve() : reject(new NoRelayError());
    browser.addEventListener('icecandidate', note, { once: true });
    setTimeout(() => reject(new NoRelayError()), LONGEST_WAIT_FOR_RELAY);
  });
  await Promise.all([browser.setLocalDescription(), firstRelay]);
}
