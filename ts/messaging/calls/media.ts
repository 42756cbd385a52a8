/** The devices and streams of one call, and what the screens show of them. */
import { tStripped } from '../../localization/locale_tools';
import { tell } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { type CallDevices, DEVICE_DISABLED_DEVICE_ID, listDevices, OpenDevice } from './devices';
import type { MediaKind, PeerConnection } from './library/peer_connection';

const OFF = DEVICE_DISABLED_DEVICE_ID;

/** The state of the media when no call is going on. */
const IDLE = {
  localStream: null as MediaStream | null,
  remoteStream: null as MediaStream | null,
  isRemoteVideoStreamMuted: true,
  isLocalVideoStreamMuted: true,
  isAudioMuted: false,
  currentSelectedCamera: OFF,
  currentSelectedAudioInput: OFF,
};

interface ShownMedia extends CallDevices, Readonly<typeof IDLE> {
  /** The selected speaker. Not part of `IDLE`, since it is kept for the next call. */
  currentSelectedAudioOutput: string;
}

let shown: ShownMedia = {
  ...IDLE,
  currentSelectedAudioOutput: OFF,
  camerasList: [],
  audioInputsList: [],
  audioOutputsList: [],
};

/** The speaker that the user has chosen last, even if it was turned off or unplugged since. */
let chosenSpeaker = OFF;

export const getCallMedia = (): ShownMedia => shown;

function show(changes: Partial<ShownMedia>): void {
  shown = { ...shown, ...changes };
  tell('callMediaChanged');
}

export async function updateConnectedDevices(): Promise<void> {
  show(await listDevices());
}

export class CallMedia {
  private readonly microphone = new OpenDevice();
  private readonly camera = new OpenDevice();
  private readonly preparation = this.prepare();
  private readonly lostMicrophones = new Set<string>();
  private connection?: PeerConnection;
  private speaker?: HTMLAudioElement;
  /** Until the call is answered, nothing is played and the microphone stays closed. */
  private isAnswered = false;
  private isClosed = false;
  /** What the user has chosen or turned off during this call. The default devices don't replace it. */
  private readonly chosen = new Set<'microphone' | 'camera' | 'speaker'>();

  constructor() {
    globalThis.navigator?.mediaDevices?.addEventListener('devicechange', this.updateDevices);
  }

  attach(connection: PeerConnection): void {
    this.connection = connection;
    connection.setTrack('audio', this.microphone.track);
    connection.setTrack('video', this.camera.track);
  }

  receive(kind: MediaKind, stream: MediaStream): void {
    if (!this.isAnswered || this.isClosed) return;
    if (kind === 'video') {
      show({ remoteStream: stream });
      return;
    }
    this.speaker ??= new Audio();
    this.speaker.srcObject = stream;
    this.speaker.play().catch(error => log.warn('[dudizuz calls] could not play the call:', error));
    this.applySpeaker();
  }

  setRemoteCamera(isOn: boolean): void {
    if (!this.isClosed) show({ isRemoteVideoStreamMuted: !isOn });
  }

  async openMicrophone(): Promise<void> {
    this.isAnswered = true;
    await this.preparation;
    if (this.isClosed) return;
    if (shown.audioInputsList.length === 0) ToastUtils.pushNoAudioInputFound();
    await this.selectMicrophone(shown.currentSelectedAudioInput);
  }

  async openFirstCamera(): Promise<void> {
    await this.preparation;
    const [camera] = shown.camerasList;
    if (camera && !this.isClosed && !this.chosen.has('camera')) {
      await this.selectCamera(camera.deviceId);
    }
  }

  /** Switches to another microphone. Resolves to true if it is in use afterwards. */
  async selectMicrophone(id: string): Promise<boolean> {
    this.chosen.add('microphone');
    show({ currentSelectedAudioInput: id, isAudioMuted: id === OFF });
    if (id === OFF) {
      this.microphone.close();
      this.connection?.setTrack('audio', null);
      return false;
    }
    if (!this.isAnswered) return false;
    const isSelected = () => !this.isClosed && shown.currentSelectedAudioInput === id;
    const goOn = () => isSelected() && void this.replaceMicrophone(id);
    try {
      const track = await this.microphone.open({ audio: { deviceId: { exact: id } } }, goOn);
      if (track) this.connection?.setTrack('audio', track);
      return Boolean(track);
    } catch (error) {
      log.warn('[dudizuz calls] could not open a microphone:', error);
      if (isSelected()) await this.replaceMicrophone(id);
      return false;
    }
  }

  async selectCamera(id: string): Promise<void> {
    if (id !== OFF && !shown.camerasList.some(({ deviceId }) => deviceId === id)) return;
    this.chosen.add('camera');
    if (id === OFF) {
      this.camera.close();
      this.showCamera();
      return;
    }
    // Show the camera as on while it still opens, so that the next click turns it off.
    show({ currentSelectedCamera: id, isLocalVideoStreamMuted: false });
    try {
      const video = { deviceId: { exact: id }, width: { ideal: 1280 }, height: { ideal: 720 } };
      const track = await this.camera.open({ video }, () => {
        ToastUtils.pushToastWarning('cameraLost', tStripped('cameraErrorUnavailable'));
        void this.selectCamera(OFF);
      });
      if (track) this.showCamera(id);
    } catch (error) {
      const { message } = error as Error;
      log.warn('[dudizuz calls] could not open a camera:', message);
      if (message) ToastUtils.pushToastError('selectCamera', message);
      else ToastUtils.pushNoCameraFound();
      this.showCamera();
    }
  }

  selectSpeaker(id: string): void {
    this.chosen.add('speaker');
    if (id !== OFF) chosenSpeaker = id;
    this.playThrough(id);
  }

  close(): void {
    this.isClosed = true;
    globalThis.navigator?.mediaDevices?.removeEventListener('devicechange', this.updateDevices);
    this.microphone.close();
    this.camera.close();
    if (this.speaker) this.speaker.srcObject = null;
    show(IDLE);
  }

  private readonly updateDevices = async (): Promise<void> => {
    await updateConnectedDevices();
    if (this.isClosed) return;
    const { audioOutputsList: speakers, currentSelectedAudioOutput: id } = shown;
    if (id !== OFF && speakers[0] && !speakers.some(({ deviceId }) => deviceId === id)) {
      this.playThrough(speakers[0].deviceId);
    }
  };

  /**
   * Selects the first microphone, and the speaker chosen in an earlier call, or the first one. Keeps what the
   * user has chosen since the call began.
   */
  private async prepare(): Promise<void> {
    await updateConnectedDevices();
    if (this.isClosed) return;
    const { audioInputsList, audioOutputsList: speakers } = shown;
    if (!this.chosen.has('microphone')) {
      const microphone = audioInputsList[0]?.deviceId ?? OFF;
      show({ currentSelectedAudioInput: microphone, isAudioMuted: microphone === OFF });
    }
    if (!this.chosen.has('speaker')) {
      const speaker = speakers.find(({ deviceId }) => deviceId === chosenSpeaker) ?? speakers[0];
      show({ currentSelectedAudioOutput: speaker?.deviceId ?? OFF });
    }
  }

  /**
   * Called if the chosen microphone stops or cannot be opened. Switches to the next one that works, and tells
   * the user which one it is.
   */
  private async replaceMicrophone(lostId: string): Promise<void> {
    this.lostMicrophones.add(lostId);
    await updateConnectedDevices();
    if (this.isClosed || shown.currentSelectedAudioInput !== lostId) return;
    const next = shown.audioInputsList.find(({ deviceId }) => !this.lostMicrophones.has(deviceId));
    if (!next) {
      this.lostMicrophones.clear();
      ToastUtils.pushNoAudioInputFound();
      await this.selectMicrophone(OFF);
    } else if (await this.selectMicrophone(next.deviceId)) {
      this.lostMicrophones.clear();
      ToastUtils.pushMicrophoneChanged(next.label);
    }
  }

  private showCamera(id = OFF): void {
    const { track } = this.camera;
    this.connection?.setTrack('video', track);
    show({
      currentSelectedCamera: id,
      localStream: track && new MediaStream([track]),
      isLocalVideoStreamMuted: track === null,
    });
  }

  private playThrough(id: string): void {
    show({ currentSelectedAudioOutput: id });
    this.applySpeaker();
  }

  private applySpeaker(): void {
    if (!this.speaker) return;
    const { currentSelectedAudioOutput: id, audioOutputsList } = shown;
    this.speaker.muted = id === OFF && audioOutputsList.length > 0;
    if (id === OFF) return;
    this.speaker
      .setSinkId(id)
      .catch(error => log.warn('[dudizuz calls] could not select a speaker:', error));
  }
}
