/** Functions that run in the window during the tests of calls. They read or simulate what no screen shows. */
import './wallet_page';
import { Data } from '../ts/data/data';
import { toggleCallMediaPermissionsTo } from '../ts/data/main_settings';
import { calls } from '../ts/messaging/calls/call_engine';
import type { Signal } from '../ts/messaging/calls/library/signals';
import { encodeDescription, encodeUpdate } from '../ts/messaging/calls/library/wire_form';
import { findRelays } from '../ts/messaging/calls/relays';
import { tell } from '../ts/shared/events';

const tracks = new Set<MediaStreamTrack>();
const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
navigator.mediaDevices.getUserMedia = async constraints => {
  const stream = await open(constraints);
  for (const track of stream.getTracks()) tracks.add(track);
  return stream;
};

const listDevices = navigator.mediaDevices.enumerateDevices.bind(navigator.mediaDevices);

/** Counts how often a WebRTC connection was given the description or a network address of the other side. */
let remoteDataCount = 0;
for (const name of ['setRemoteDescription', 'addIceCandidate'] as const) {
  const act = RTCPeerConnection.prototype[name] as (...args: unknown[]) => Promise<void>;
  RTCPeerConnection.prototype[name] = function (this: RTCPeerConnection, ...args: unknown[]) {
    remoteDataCount++;
    return act.apply(this, args);
  };
}

const findConnection = () =>
  (calls.current?.connection as { browser?: RTCPeerConnection } | undefined)?.browser;

const inCalls = {
  /** Allows calls, and registers the account at the account service, which names the relays for calls. */
  async prepare(username: string): Promise<string> {
    window.setMediaPermissions(true);
    window.setCallMediaPermissions(true);
    return window.openAccount(username, 'a long password');
  },
  /** How much sound and video has arrived since the call began. */
  async received(): Promise<{ sounds: number; pictures: number }> {
    const stats = [...((await findConnection()?.getStats()) ?? new Map()).values()];
    const find = (kind: string) =>
      stats.find(one => one.type === 'inbound-rtp' && one.kind === kind);
    return {
      sounds: find('audio')?.totalAudioEnergy ?? 0,
      pictures: find('video')?.framesDecoded ?? 0,
    };
  },
  /** The WebRTC description that we have sent to the other side. */
  description: () => findConnection()?.localDescription?.sdp ?? '',
  /** Simulates unplugging the microphone. */
  loseMicrophone() {
    for (const track of tracks) {
      if (track.kind === 'audio' && track.readyState === 'live') {
        track.stop();
        track.dispatchEvent(new Event('ended'));
      }
    }
  },
  /** Simulates that only the device with this name is unplugged. Without a name, all are plugged in. */
  unplug(name?: string) {
    navigator.mediaDevices.enumerateDevices = async () =>
      (await listDevices()).filter(({ label }) => label !== name);
    navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
  },
  listDevicesSlowly() {
    navigator.mediaDevices.enumerateDevices = async () => {
      await new Promise(resolve => setTimeout(resolve, 1000));
      return listDevices();
    };
  },
  /** Simulates closing the window while the application goes on in the tray. */
  closeWindow: () => tell('windowHidden'),
  switchCalls: (isOn: boolean) => toggleCallMediaPermissionsTo(isOn),
  /** The number of open cameras and microphones. */
  openDevices: () => [...tracks].filter(({ readyState }) => readyState === 'live').length,
  /**
   * Simulates an incoming call with a hostile offer. Returns how often the connection was given data of the
   * caller.
   */
  async ringWithHostileOffer(caller: string): Promise<number> {
    const { sdp, candidate } = await makeHostileOffer();
    remoteDataCount = 0;
    const id = BigInt(Date.now());
    const receive = (signal: Signal) => calls.receive(caller, id, signal, Date.now());
    receive({ type: 'offer', isVideo: true, blob: encodeDescription(sdp) });
    while (!(await calls.current?.preparation)) await new Promise(resolve => setTimeout(resolve));
    const description = { type: 'offer' as const, sdp };
    const updates = [{ candidate }, { round: 1, description }];
    receive({ type: 'updates', blobs: updates.map(encodeUpdate) });
    return remoteDataCount;
  },
  countRemoteData: () => remoteDataCount,
  currentId: () => String(calls.current?.id),
  /** Simulates the message by which another of our devices reports that it has accepted the call. */
  hearOfOtherDevice: (callId: string) => calls.receiveFromOurselves(BigInt(callId), 'accepted'),
  /** Returns the kinds of all past calls, the newest first. */
  log: async () => (await Data.getCallLogEntries()).map(({ type }) => type),
};

/**
 * An offer that makes a browser connect as soon as it reads the description, even before the user accepts the
 * call.
 */
async function makeHostileOffer() {
  const connection = new RTCPeerConnection({
    iceServers: await findRelays(false),
    iceTransportPolicy: 'relay',
  });
  for (const kind of ['audio', 'video', 'audio']) connection.addTransceiver(kind);
  const first = new Promise<RTCIceCandidate>(resolve => {
    connection.onicecandidate = event => event.candidate && resolve(event.candidate);
  });
  await connection.setLocalDescription();
  const candidate = (await first).toJSON();
  const sdp = connection.localDescription!.sdp.replace('t=0 0', 't=0 0\r\na=ice-lite');
  connection.close();
  return { sdp: sdp.replaceAll('\r\n', '\n'), candidate };
}

declare global {
  interface Window {
    inCalls: typeof inCalls;
  }
}

window.inCalls = inCalls;
