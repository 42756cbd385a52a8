/** What this computer has for calls. */
import { log } from '../../util/logger';

export const DEVICE_DISABLED_DEVICE_ID = 'off';

export interface CallDevice {
  deviceId: string;
  label: string;
}

export interface CallDevices {
  camerasList: CallDevice[];
  /** Their ids are positions in the list. */
  audioInputsList: CallDevice[];
  audioOutputsList: CallDevice[];
}

type Kind = MediaDeviceInfo['kind'];

let soundDevices: Partial<Record<Kind, MediaDeviceInfo[]>> = {};

export async function listDevices(): Promise<CallDevices> {
  let devices: MediaDeviceInfo[] = [];
  try {
    devices = await navigator.mediaDevices.enumerateDevices();
  } catch (error) {
    log.warn('[dudizuz calls] could not list audio devices', error);
  }
  // nameless ones are there, but not for us
  const ofKind = (kind: Kind) => devices.filter(one => one.kind === kind && one.deviceId);
  soundDevices = { audioinput: ofKind('audioinput'), audiooutput: ofKind('audiooutput') };
  const number = (list: MediaDeviceInfo[] = []) =>
    list.map(({ label }, index) => ({ deviceId: String(index), label }));
  return {
    camerasList: ofKind('videoinput').map(({ deviceId, label }) => ({ deviceId, label })),
    audioInputsList: number(soundDevices.audioinput),
    audioOutputsList: number(soundDevices.audiooutput),
  };
}

/** The browser's own id of a microphone or speaker. */
export function findSoundDevice(kind: Kind, position: string): string | undefined {
  return soundDevices[kind]?.[Number(position)]?.deviceId;
}

/** A microphone or a camera, of which one at most is open. */
export class OpenDevice {
  track: MediaStreamTrack | null = null;
  private turn = 0;

  /** Nothing when another choice was made meanwhile: then it is closed at once. */
  async open(
    constraints: MediaStreamConstraints,
    onLost: () => void,
  ): Promise<MediaStreamTrack | undefined> {
    this.close();
    const { turn } = this;
    let track: MediaStreamTrack;
    try {
      [track] = (await navigator.mediaDevices.getUserMedia(constraints)).getTracks();
    } catch (error) {
      if (turn !== this.turn) return undefined;
      throw error;
    }
    if (turn !== this.turn) {
      track.stop();
      return undefined;
    }
    track.onended = onLost;
    this.track = track;
    return track;
  }

  close(): void {
    this.turn++;
    this.track?.stop();
    this.track = null;
  }
}
