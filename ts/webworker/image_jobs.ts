/** The jobs of the image worker and their results. Widths and heights are in pixels, sizes in bytes. */

export interface ImageMetadataDetails {
  size: number;
  /** In lower case, such as "jpeg". */
  format: string;
  /** The width of one frame after turning it upright. */
  width: number;
  height: number;
  isAnimated: boolean;
}

export interface ProcessedImageDetails extends ImageMetadataDetails {
  outputBuffer: Uint8Array;
}

/** A picture that can be stored as a file. */
export interface PictureFile extends ProcessedImageDetails {
  contentType: string;
}

export interface Thumbnail extends PictureFile {
  /** The properties of the original picture. */
  source: ImageMetadataDetails;
}

export interface ProcessedAvatarData {
  mainAvatarDetails: PictureFile;
  /** The first frame, if the avatar is animated. */
  avatarFallback: PictureFile | null;
}

/** Jobs return null if the bytes are no usable picture. */
export interface ImageJobs {
  imageMetadata(bytes: Uint8Array): Promise<ImageMetadataDetails | null>;
  processAvatarData(
    bytes: Uint8Array,
    planForReupload: boolean,
    remoteChange: boolean,
  ): Promise<ProcessedAvatarData | null>;
  /** Returns a square picture of the first frame. */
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
