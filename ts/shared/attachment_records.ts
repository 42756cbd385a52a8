/** What a message keeps of a file. */

export interface StoredPicture {
  /** below the attachments folder */
  path: string;
  contentType?: string | null;
  width?: number;
  height?: number;
}

export interface AttachmentType {
  contentType?: string | null;
  fileName?: string;
  /** of the content, in bytes */
  size?: number;
  flags?: number;
  isVoiceMessage?: boolean;
  caption?: string;
  width?: number;
  height?: number;
  /** of the remote copy */
  url?: string;
  /** base64; opens the remote copy, and goes once the file is here */
  key?: string;
  digest?: string | null;
  id?: number;
  /** below the attachments folder; empty once the file is deleted */
  path?: string;
  thumbnail?: StoredPicture | null;
  screenshot?: StoredPicture | null;
  /** its download waits or runs */
  pending?: boolean;
  downloadJobId?: string;
  /** the download failed for good */
  error?: boolean;
  isRaw?: boolean;
  /** the content while it is stored, sent or shown; never kept in a record */
  data?: Uint8Array;
}

/** A download that goes on after a restart; the record is kept whole. */
export interface AttachmentDownloadJob {
  id: string;
  messageId: string;
  type: 'attachment' | 'preview';
  /** in the message's list of attachments or previews */
  index: number;
  attachment: AttachmentType;
  /** in milliseconds, as all times here */
  queuedAt?: number;
  /** it runs no earlier */
  timestamp: number;
  /** 1 while it runs */
  pending: 0 | 1;
  /** those that failed for the file's own sake */
  attempts: number;
  isOpenGroupV2: boolean;
  openGroupV2Details?: { serverUrl: string; roomId: string };
}

/** As screens draw it: the addresses are those of local files. */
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
