/** Types of files, and which of them a page can show. */

export const MIME = {
  APPLICATION_OCTET_STREAM: 'application/octet-stream',
  APPLICATION_JSON: 'application/json',
  AUDIO_AAC: 'audio/aac',
  AUDIO_WEBM: 'audio/webm',
  AUDIO_MP3: 'audio/mp3',
  AUDIO_OPUS: 'audio/ogg',
  IMAGE_GIF: 'image/gif',
  IMAGE_JPEG: 'image/jpeg',
  IMAGE_BMP: 'image/bmp',
  IMAGE_ICO: 'image/x-icon',
  IMAGE_WEBP: 'image/webp',
  IMAGE_PNG: 'image/png',
  IMAGE_TIFF: 'image/tiff',
  IMAGE_UNKNOWN: 'image/unknown',
  VIDEO_MP4: 'video/mp4',
  VIDEO_QUICKTIME: 'video/quicktime',
  /** In spite of its name, this is the type of spreadsheets. */
  ODT: 'application/vnd.oasis.opendocument.spreadsheet',

  isJPEG: (type: ContentType) => type === 'image/jpeg',
  isImage: (type: ContentType) => Boolean(type?.startsWith('image/')),
  isVideo: (type: ContentType) => Boolean(type?.startsWith('video/')),
  isAudio: (type: ContentType) => Boolean(type?.startsWith('audio/') && !type.endsWith('aiff')),
};

type ContentType = string | null | undefined;

/**
 * The pictures that the screens may show. SVG is missing on purpose, because such files can contain scripts.
 */
const DISPLAYABLE_IMAGES: ContentType[] = [
  'image/bmp',
  'image/gif',
  'image/jpeg',
  'image/webp',
  'image/x-xbitmap',
  'image/vnd.microsoft.icon',
  'image/ico',
  'image/icon',
  'image/x-icon',
  'image/apng',
  'image/png',
];
const PLAYABLE_VIDEOS: ContentType[] = ['video/mp4', 'video/ogg', 'video/webm'];

/** Tells which types the browser can show or play. */
export const GoogleChrome = {
  isImageTypeSupported: (type: ContentType) => DISPLAYABLE_IMAGES.includes(type),
  isVideoTypeSupported: (type: ContentType) => PLAYABLE_VIDEOS.includes(type),
};
