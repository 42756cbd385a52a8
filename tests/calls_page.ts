/** What the tests of calls ask of the window that no screen shows. */
import './wallet_page';
import { Data } from '../ts/data/data';
import { calls } from '../ts/messaging/calls/call_engine';

const tracks = new Set<MediaStreamTrack>();
const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
navigator.mediaDevices.getUserMedia = async constraints => {
  const stream = await open(constraints);
  for (const track of stream.getTracks()) tracks.add(track);
  return stream;
};

const findConnection = () =>
  (calls.current?.connection as { browser?: RTCPeerConnection } | undefined)?.browser;

const inCalls = {
  /** An account at the service that knows the relays, and the user's permission. */
  async prepare(username: string): Promise<string> {
    window.setMediaPermissions(true);
    window.setCallMediaPermissions(true);
    return window.openAccount(username, 'a long password');
  },
  /** What has come from the other side since the call began. */
  async received(): Promise<{ sounds: number; pictures: number }> {
    const stats = [...((await findConnection()?.getStats()) ?? new Map()).values()];
    const find = (kind: string) =>
      stats.find(one => one.type === 'inbound-rtp' && one.kind === kind);
    return {
      sounds: find('audio')?.totalAudioEnergy ?? 0,
      pictures: find('video')?.framesDecoded ?? 0,
    };
  },
  /** Of the connection, as the other side has got it. */
  description: () => findConnection()?.localDescription?.sdp ?? '',
  /** Cameras and microphones. */
  openDevices: () => [...tracks].filter(({ readyState }) => readyState === 'live').length,
  currentId: () => String(calls.current?.id),
  /** That it has accepted a call. */
  hearOfOtherDevice: (callId: string) => calls.receiveFromOurselves(BigInt(callId), 'accepted'),
  /** The newest first. */
  log: async () => (await Data.getCallLogEntries()).map(({ type }) => type),
};

declare global {
  interface Window {
    inCalls: typeof inCalls;
  }
}

window.inCalls = inCalls;
