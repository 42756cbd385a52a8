/** Each file becomes a pointer, which tells the receiver where it is and how it opens. */

import type { OpenGroupV2Room } from '../../shared/community_records';
import type { MessagePreview } from '../../shared/message_records';
import type { AttachmentPointer, OutgoingPreview } from '../sending/content/visible_messages';
import { stillToCome } from '../still_to_come';
import type { LoadedAttachment } from './stored_files';

type LoadedPreview = Omit<MessagePreview, 'image'> & { image?: LoadedAttachment };

/** Encrypted, to the file server. */
export async function uploadAttachmentsToFileServer(
  _attachments: LoadedAttachment[],
): Promise<AttachmentPointer[]> {
  stillToCome('the upload of files');
}

export async function uploadLinkPreviewToFileServer(
  preview: LoadedPreview | undefined,
): Promise<OutgoingPreview | undefined> {
  if (!preview?.image) return preview as OutgoingPreview | undefined;
  stillToCome('the upload of pictures of previews');
}

/** As they are: everybody in the room may see them. */
export async function uploadAttachmentsV3(
  _attachments: LoadedAttachment[],
  _room: OpenGroupV2Room,
): Promise<AttachmentPointer[]> {
  stillToCome('the upload of files to communities');
}

/** A preview without a picture does not go to communities. */
export async function uploadLinkPreviewsV3(
  preview: LoadedPreview | undefined,
  _room: OpenGroupV2Room,
): Promise<OutgoingPreview | undefined> {
  if (!preview?.image) return undefined;
  stillToCome('the upload of pictures of previews to communities');
}
