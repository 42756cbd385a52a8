/** Cameras, microphones and speakers. */
import { log } from '../../util/logger';

export const DEVICE_DISABLED_DEVICE_ID = 'off';

export interface CallDevice {
  deviceId: string;
  label: string;
}

export interface CallDevices {
  camerasList: CallDevice[];
  audioInputsList: CallDevice[];
  audioOutputsList: CallDevice[];
}

export async function listDevices(): Promise<CallDevices> {
  let devices: MediaDeviceInfo[] = [];
  try {
    devices = await navigator.mediaDevices.enumerateDevices();
  } catch (error) {
    log.warn('[dudizuz calls] could not list audio devices', error);
  }
  // The browser leaves the ids of devices empty until the user has given permission.
  const ofKind = (kind: MediaDeviceInfo['kind']): CallDevice[] =>
    devices
      .filter(one => one.kind === kind && one.deviceId)
      .map(({ deviceId, label }) => ({ deviceId, label }));
  return {
    camerasList: ofKind('videoinput'),
    audioInputsList: ofKind('audioinput'),
    audioOutputsList: ofKind('audiooutput'),
  };
}

/** Opens a microphone or a camera, and closes the one that was open before. */
export class OpenDevice {
  track: MediaStreamTrack | null = null;
  private turn = 0;

  /**
   * Opens the camera or microphone and returns its track. Returns undefined if the device was closed or
   * replaced in the meantime.
   */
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
