/** What the image worker can do, and what it answers. Sides are in pixels, sizes in bytes. */

export interface ImageMetadataDetails {
  size: number;
  /** in lower case, such as "jpeg" */
  format: string;
  /** of one frame, turned upright */
  width: number;
  height: number;
  isAnimated: boolean;
}

export interface ProcessedImageDetails extends ImageMetadataDetails {
  outputBuffer: Uint8Array;
}

/** Ready to be stored as a file. */
export interface PictureFile extends ProcessedImageDetails {
  contentType: string;
}

export interface Thumbnail extends PictureFile {
  /** what it was made of */
  source: ImageMetadataDetails;
}

export interface ProcessedAvatarData {
  mainAvatarDetails: PictureFile;
  /** the first frame of an animated picture */
  avatarFallback: PictureFile | null;
}

/** Null answers that the bytes are no picture that can be used. */
export interface ImageJobs {
  imageMetadata(bytes: Uint8Array): Promise<ImageMetadataDetails | null>;
  processAvatarData(
    bytes: Uint8Array,
    planForReupload: boolean,
    remoteChange: boolean,
  ): Promise<ProcessedAvatarData | null>;
  /** A square of the first frame. */
  processForInConversationThumbnail(
    bytes: Uint8Array,
    maxSidePx: number,
  ): Promise<Thumbnail | null>;
  processForLinkPreviewThumbnail(bytes: Uint8Array, maxSidePx: number): Promise<PictureFile | null>;
  processForFileServerUpload(
    bytes: Uint8Array,
    maxSidePx: number,
    maxSizeBytes: number,
  ): Promise<ProcessedImageDetails | null>;
}
