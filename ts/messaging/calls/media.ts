/** The sound and picture of the one call: which devices are used, and what the screens show of it. */
import { tell } from '../../shared/news';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import {
  type CallDevices,
  DEVICE_DISABLED_DEVICE_ID,
  findSoundDevice,
  listDevices,
  OpenDevice,
} from './devices';
import type { MediaKind, PeerConnection } from './library/peer_connection';

const OFF = DEVICE_DISABLED_DEVICE_ID;

export interface CallMedia extends CallDevices {
  localStream: MediaStream | null;
  remoteStream: MediaStream | null;
  isRemoteVideoStreamMuted: boolean;
  isLocalVideoStreamMuted: boolean;
  isAudioMuted: boolean;
  currentSelectedAudioOutput: string;
}

const IDLE = {
  localStream: null,
  remoteStream: null,
  isRemoteVideoStreamMuted: true,
  isLocalVideoStreamMuted: true,
  // as the next call begins
  isAudioMuted: false,
};

let media: CallMedia = {
  ...IDLE,
  currentSelectedAudioOutput: OFF,
  camerasList: [],
  audioInputsList: [],
  audioOutputsList: [],
};
const microphone = new OpenDevice();
const camera = new OpenDevice();
let selectedAudioInputId = OFF;
/** the microphone stays closed until somebody has answered */
let isAnswered = false;
let preparation = Promise.resolve();
let connection: PeerConnection | undefined;
let speaker: HTMLAudioElement | undefined;

export const getCallMedia = (): CallMedia => media;

function change(news: Partial<CallMedia>): void {
  media = { ...media, ...news };
  tell('callMediaChanged');
}

export async function updateConnectedDevices(): Promise<void> {
  change(await listDevices());
}

globalThis.navigator?.mediaDevices?.addEventListener('devicechange', () => {
  void updateConnectedDevices();
});

/** For a new call: it can be heard, and begins with the first microphone. */
export function prepareMedia(): Promise<void> {
  preparation = prepare();
  return preparation;
}

async function prepare(): Promise<void> {
  await updateConnectedDevices();
  const { audioInputsList, audioOutputsList, currentSelectedAudioOutput } = media;
  selectedAudioInputId = audioInputsList[0]?.deviceId ?? OFF;
  if (currentSelectedAudioOutput === OFF && audioOutputsList.length > 0) {
    media = { ...media, currentSelectedAudioOutput: audioOutputsList[0].deviceId };
  }
  change({ isAudioMuted: selectedAudioInputId === OFF });
}

export function attachConnection(newConnection: PeerConnection): void {
  connection = newConnection;
  connection.setTrack('audio', microphone.track);
  connection.setTrack('video', camera.track);
}

export function receiveMedia(kind: MediaKind, stream: MediaStream): void {
  if (kind === 'video') {
    change({ remoteStream: stream });
    return;
  }
  speaker ??= new Audio();
  speaker.srcObject = stream;
  speaker.play().catch(error => log.warn('[dudizuz calls] the call is not heard:', error));
  applySpeaker();
}

export function setRemoteCamera(isOn: boolean): void {
  change({ isRemoteVideoStreamMuted: !isOn });
}

export async function openMicrophone(): Promise<void> {
  isAnswered = true;
  await preparation;
  if (!isAnswered) return;
  if (media.audioInputsList.length === 0) ToastUtils.pushNoAudioInputFound();
  await selectAudioInputByDeviceId(selectedAudioInputId);
}

export async function selectAudioInputByDeviceId(id: string): Promise<void> {
  selectedAudioInputId = id;
  change({ isAudioMuted: id === OFF });
  if (id === OFF) {
    microphone.close();
    send('audio', null);
    return;
  }
  if (!isAnswered) return;
  try {
    const deviceId = findSoundDevice('audioinput', id);
    const track = await microphone.open({ audio: { deviceId } }, () => {
      void selectAudioInputByDeviceId(OFF);
    });
    if (track) send('audio', track);
  } catch (error) {
    log.warn('[dudizuz calls] selectAudioInputByDeviceId failed', error);
    if (selectedAudioInputId !== id || !isAnswered) return;
    ToastUtils.pushNoAudioInputFound();
    await selectAudioInputByDeviceId(OFF);
  }
}

export async function selectCameraByDeviceId(id: string): Promise<void> {
  if (id === OFF) {
    camera.close();
    showCamera(null);
    return;
  }
  if (!media.camerasList.some(({ deviceId }) => deviceId === id)) return;
  try {
    const video = { deviceId: { exact: id }, width: { ideal: 1280 }, height: { ideal: 720 } };
    const track = await camera.open({ video }, () => void selectCameraByDeviceId(OFF));
    if (track) showCamera(track);
  } catch (error) {
    const { message } = error as Error;
    log.warn('selectCameraByDeviceId failed with', message);
    if (message) ToastUtils.pushToastError('selectCamera', message);
    else ToastUtils.pushNoCameraFound();
    showCamera(camera.track);
  }
}

export async function selectAudioOutputByDeviceId(id: string): Promise<void> {
  change({ currentSelectedAudioOutput: id });
  applySpeaker();
}

export function closeMedia(): void {
  isAnswered = false;
  selectedAudioInputId = OFF;
  microphone.close();
  camera.close();
  connection = undefined;
  if (speaker) speaker.srcObject = null;
  change(IDLE);
}

function showCamera(track: MediaStreamTrack | null): void {
  send('video', track);
  change({
    localStream: track && new MediaStream([track]),
    isLocalVideoStreamMuted: track === null,
  });
}

function send(kind: MediaKind, track: MediaStreamTrack | null): void {
  connection?.setTrack(kind, track);
}

function applySpeaker(): void {
  if (!speaker) return;
  const { currentSelectedAudioOutput: id, audioOutputsList } = media;
  speaker.muted = id === OFF && audioOutputsList.length > 0;
  const device = findSoundDevice('audiooutput', id);
  if (id === OFF || !device) return;
  speaker
    .setSinkId(device)
    .catch(error => log.warn('[dudizuz calls] selectAudioOutputByDeviceId failed', error));
}
