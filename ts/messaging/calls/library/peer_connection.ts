/**
 * Sound and picture over the browser's own connection, through relays alone, so that neither side learns
 * the other's network address. Devices come and go without a word between the two: the places for sound and
 * picture are there from the start.
 */
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { type Connection, type ConnectionEvents, NoRelayError } from './signals';
import { decodeDescription, decodeUpdate, encodeDescription, encodeUpdate } from './wire_form';

export type MediaKind = 'audio' | 'video';

export interface MediaEvents extends ConnectionEvents {
  /** the other side has switched its camera */
  cameraChanged(isOn: boolean): void;
  /** It may be silent or dark for now. */
  arrives(kind: MediaKind, stream: MediaStream): void;
}

/** A relay answers within a second, or probably never. */
const LONGEST_WAIT_FOR_RELAY = 8 * DURATION.SECONDS;
/** Further relays answer soon after the first, or late. */
const UPDATE_DELAY = 200;
/** Short breaks heal by themselves. */
const PAUSE_BEFORE_RESTART = 2 * DURATION.SECONDS;
/** The other side has to hear of a new start and to answer. */
const PAUSE_BETWEEN_RESTARTS = 8 * DURATION.SECONDS;

export class PeerConnection implements Connection {
  private readonly browser: RTCPeerConnection;
  private readonly channel: RTCDataChannel;
  private readonly tracks: Record<MediaKind, MediaStreamTrack | null> = {
    audio: null,
    video: null,
  };
  /** counts the new starts after breaks; an answer belongs to one of them */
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
    // the pool reserves a relay at once, before there is any description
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

  /** Tests the relays with a connection of its own, which leads nowhere. */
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
    // Whoever answers waits for who calls to begin: two devices may answer, and the one that is left over
    // would break into the encryption of the other.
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

  /** In place of the one before; null for none. */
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
      sender.replaceTrack(track).catch(error => log.warn('[dudizuz calls] no new track:', error));
    }
  }

  /** The browser itself does not say it. */
  private tellCamera(): void {
    if (this.channel.readyState === 'open') this.channel.send(this.tracks.video ? 'on' : 'off');
  }

  private async findRelay(): Promise<void> {
    this.isDescribed = false;
    this.candidates = [];
    await describeWithRelay(this.browser);
  }

  /** Holds the relays found so far. The others follow as updates. */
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
      // before the first connection it means little: the other side may only be late
      this.events.breaks();
      if (localDescription?.type !== 'offer') return;
      this.restart ??= setTimeout(() => this.startAnew(), PAUSE_BEFORE_RESTART);
    }
  }

  /** Again and again, with whatever relays answer now. */
  private async startAnew(): Promise<void> {
    this.restart = setTimeout(() => this.startAnew(), PAUSE_BETWEEN_RESTARTS);
    const round = ++this.round;
    try {
      this.browser.restartIce();
      await this.findRelay();
      const description = { type: 'offer' as const, sdp: this.takeDescription() };
      if (round === this.round) this.events.updates([encodeUpdate({ round, description })]);
    } catch (error) {
      log.info('[dudizuz calls] no new start of the connection:', error);
    }
  }
}

/** Waits for the first relay only: a silent one would delay the others for long. */
async function describeWithRelay(browser: RTCPeerConnection): Promise<void> {
  const firstRelay = new Promise<void>((resolve, reject) => {
    const note = ({ candidate }: RTCPeerConnectionIceEvent) =>
      candidate ? resolve() : reject(new NoRelayError());
    browser.addEventListener('icecandidate', note, { once: true });
    setTimeout(() => reject(new NoRelayError()), LONGEST_WAIT_FOR_RELAY);
  });
  await Promise.all([browser.setLocalDescription(), firstRelay]);
}
