/** Records of attached files, as they are stored, downloaded and shown. */

export interface StoredPicture {
  /** the file's path, relative to the attachments folder */
  path: string;
  contentType?: string | null;
  width?: number;
  height?: number;
}

export interface AttachmentType {
  contentType?: string | null;
  fileName?: string;
  /** the size before encryption, in bytes */
  size?: number;
  flags?: number;
  isVoiceMessage?: boolean;
  caption?: string;
  width?: number;
  height?: number;
  /** The URL of the uploaded, encrypted file. */
  url?: string;
  /** The key of the uploaded file, in base64. It is removed after the download. */
  key?: string;
  digest?: string | null;
  id?: number;
  /** the file's path, relative to the attachments folder; empty once the file is deleted */
  path?: string;
  thumbnail?: StoredPicture | null;
  screenshot?: StoredPicture | null;
  /** True while the file is being downloaded or waits for its download. */
  pending?: boolean;
  downloadJobId?: string;
  /** True if the download has failed and won't be tried again. */
  error?: boolean;
  isRaw?: boolean;
  /** The file's content. It is only set in memory and never stored in a record. */
  data?: Uint8Array;
}

/** A download job. It is stored, so that it continues after a restart. */
export interface AttachmentDownloadJob {
  id: string;
  messageId: string;
  type: 'attachment' | 'preview';
  /** The position in the message's list of attachments or previews. */
  index: number;
  attachment: AttachmentType;
  /** In milliseconds, like all times of this record. */
  queuedAt?: number;
  /** The download does not start before this time. */
  timestamp: number;
  /** 1 while the download runs */
  pending: 0 | 1;
  /** How many times the download has failed because the file was unusable. Network errors don't count. */
  attempts: number;
  isOpenGroupV2: boolean;
  openGroupV2Details?: { serverUrl: string; roomId: string };
}

/** An attachment for screens, with URLs of local files. */
export interface PropsForAttachment {
  contentType?: string | null;
  caption?: string;
  path?: string;
  fileName?: string;
  size: number;
  width: number;
  height: number;
  fileSize: string | null;
  isVoiceMessage: boolean;
  pending: boolean;
  url: string;
  screenshot: (StoredPicture & { url: string }) | null;
  thumbnail: (StoredPicture & { url: string }) | null;
  error?: boolean;
}
