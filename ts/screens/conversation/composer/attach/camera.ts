import { log } from '../../../../util/logger';
import { repeatUntilTrue } from '../../../../util/retry';

const WANTED = { audio: false, video: { width: 1280, height: 720 } };
const QUALITY = 0.9;
/** Checks for the permission every 50 ms, and gives up after ten seconds. */
const PERMISSION_CHECKS = { attempts: 200, pause: 50 };

/** Allows the camera. Resolves when the browser has granted the permission, which takes a moment. */
export async function allowCamera(): Promise<void> {
  await window.setMediaPermissions(true);
  await repeatUntilTrue(isAllowed, PERMISSION_CHECKS);
}

async function isAllowed(): Promise<boolean> {
  const { state } = await navigator.permissions.query({ name: 'camera' as PermissionName });
  return state === 'granted';
}

/** Shows the camera's picture in the video element. Returns a function that closes the camera. */
export function openCamera(
  video: HTMLVideoElement,
  tellWhetherReady: (isReady: boolean) => void,
): () => void {
  const closing = new AbortController();
  void show(video, closing.signal).then(
    () => closing.signal.aborted || tellWhetherReady(true),
    error => {
      if (closing.signal.aborted) return;
      log.warn('opening the camera failed:', error);
      tellWhetherReady(false);
    },
  );
  return () => closing.abort();
}

async function show(video: HTMLVideoElement, closing: AbortSignal): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia(WANTED);
  const stop = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  // Turn the camera off if the dialog was closed while the camera was still starting.
  if (closing.aborted) {
    stop();
    return;
  }
  closing.addEventListener('abort', stop);
  video.srcObject = stream;
  await video.play();
}

/** Takes a photo. It is mirrored, like the camera's picture in the dialog. */
export async function takePhoto(video: HTMLVideoElement): Promise<File> {
  const { videoWidth: width, videoHeight: height } = video;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.translate(width, 0);
  context.scale(-1, 1);
  context.drawImage(video, 0, 0);
  const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  return new File([photo], `photo-${Date.now()}.jpg`, { type: photo.type });
}
