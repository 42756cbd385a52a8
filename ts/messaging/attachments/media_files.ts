/**
 * Reads the first frame and the duration of media files. `objectUrl` can also be the path of a stored file.
 */
import { formatTimeDurationMs } from '../../localization/formats/generics';
import { DURATION } from '../../util/constants';
import { raceAgainstTime } from '../../util/promise';
import { MIME } from './content_types';
import { DecryptedAttachmentsManager } from './decrypted_attachments_manager';

/** Some files never load and report no error, so loading a file is given up after this time. */
const MEDIA_PATIENCE = 10 * DURATION.SECONDS;

interface Media {
  objectUrl: string;
  contentType: string;
}

/** Returns the first frame of a video as a picture of the type `contentType`. */
export async function makeVideoScreenshot({
  objectUrl,
  contentType = MIME.IMAGE_PNG,
}: {
  objectUrl: string;
  contentType?: string;
}): Promise<Blob> {
  const video = document.createElement('video');
  video.muted = true;
  return openMedia(video, { objectUrl, contentType }, 'canplay', () => {
    const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
    const context = canvas.getContext('2d');
    if (!context) {
      throw new Error('Failed to get a 2d context for canvas of video in capture()');
    }
    context.drawImage(video, 0, 0);
    return canvas.convertToBlob({ type: contentType });
  });
}

/** Returns the duration of a video as a text such as "3 seconds". */
export function getVideoDuration(media: Media): Promise<string> {
  return getDuration(document.createElement('video'), media);
}

export async function getAudioDuration(media: Media): Promise<string> {
  if (!MIME.isAudio(media.contentType)) {
    throw new Error('getAudioDuration can only be called with audio content type');
  }
  return getDuration(document.createElement('audio'), media);
}

function getDuration(element: HTMLMediaElement, media: Media): Promise<string> {
  return openMedia(element, media, 'loadedmetadata', () => {
    if (!Number.isFinite(element.duration)) throw new Error('the media file has no duration');
    return formatTimeDurationMs(element.duration * 1000, { unit: 'second' });
  });
}

/**
 * Loads a sound or video file into `element`, and waits for `event`. Returns the result of `take`, then
 * releases the file.
 */
async function openMedia<Result>(
  element: HTMLMediaElement,
  { objectUrl, contentType }: Media,
  event: 'canplay' | 'loadedmetadata',
  take: () => Result | Promise<Result>,
): Promise<Result> {
  const url = await DecryptedAttachmentsManager.getDecryptedMediaUrl(objectUrl, contentType, false);
  const isLoaded = new Promise((resolve, reject) => {
    element.addEventListener(event, resolve, { once: true });
    element.addEventListener('error', () => reject(element.error), { once: true });
  });
  try {
    element.preload = 'auto';
    element.src = url;
    await raceAgainstTime(
      isLoaded,
      MEDIA_PATIENCE,
      () => new Error('loading the media file took too long'),
    );
    return await take();
  } finally {
    element.removeAttribute('src');
    element.load();
  }
}
