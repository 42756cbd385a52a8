import { PellamService } from '../../../protos';
import { NetworkTime } from '../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../shared/community_records';
import type { MessageQuote } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { JobQueues } from '../../util/job_queue';
import { log } from '../../util/logger';
import { getAttachmentMetadata } from '../attachments/attachment';
import { attachmentIdAsStrFromUrl } from '../attachments/file_ids';
import { loadAttachmentData, loadPreviewData } from '../attachments/stored_files';
import {
  uploadAttachmentsToFileServer,
  uploadAttachmentsV3,
  uploadLinkPreviewsV3,
  uploadLinkPreviewToFileServer,
} from '../attachments/upload';
import { OpenGroupUtils } from '../communities/addresses';
import { OpenGroupData } from '../communities/rooms';
import type { MessageModel } from '../messages/message';
import { correctQuote } from './change_sent_at';
import type { AttachmentPointer, OutgoingPreview } from './content/visible_messages';

const { VOICE_MESSAGE } = PellamService.AttachmentPointer.Flags;

/**
 * For how long a post can be sent again with its first date. The devices of other members drop posts that
 * were signed long before they were posted.
 */
const LONGEST_POSTING = DURATION.HOURS;

export interface UploadedMessage {
  body: string;
  attachments: AttachmentPointer[];
  preview: OutgoingPreview | undefined;
  quote: MessageQuote | undefined;
  fileIdsToLink: string[];
}

const uploads = new JobQueues();

/**
 * Uploads the files of a message, after those of earlier messages to the same conversation: uploads have a time
 * limit, so on a slow connection several large ones at once would all fail. Resolves to undefined if the message
 * is deleted in the meantime.
 */
export function uploadData(message: MessageModel): Promise<UploadedMessage | undefined> {
  const upload = () => uploadNow(message);
  const hasFiles = Boolean(message.getAttachments()?.length);
  return hasFiles ? uploads.of(message.getConversationId()).add(upload) : upload();
}

async function uploadNow(message: MessageModel): Promise<UploadedMessage | undefined> {
  const start = performance.now();
  message.set(getAttachmentMetadata(message.attributes));
  await correctQuote(message);
  if (!(await saveIfWanted(message))) return undefined;

  const { attachments, preview } = await uploadFiles(message);
  const stored = message.getAttachments() ?? [];
  if (stored[0]?.isVoiceMessage && attachments[0]) attachments[0].flags = VOICE_MESSAGE;
  const urls = attachments.map(({ url }) => url);
  log.info(
    `the files of ${message.idForLogging()} were uploaded in ${Math.round(performance.now() - start)}ms:`,
    urls,
  );

  const previewUrl = preview?.image?.url;
  const files = [...urls, previewUrl].filter(url => url !== undefined);
  if (files.length > 0 && !(await saveIfWanted(message))) return undefined;
  if (urls.length > 0) {
    // Save the sizes of the uploaded files. The message contains them, and they help to recognise it when a
    // poll returns it.
    message.setAttachments(
      stored.map((attachment, index) => ({
        ...attachment,
        url: urls[index],
        size: attachments[index]?.size ?? attachment.size,
      })),
    );
  }
  if (previewUrl) {
    message.setPreview(
      message.getPreview()?.map(one => ({ ...one, image: { ...one.image!, url: previewUrl } })),
    );
  }
  if (files.length > 0) await message.commit();
  return {
    body: message.get('body') ?? '',
    attachments,
    preview,
    quote: message.getQuotedMessage(),
    fileIdsToLink: [...new Set(files.map(attachmentIdAsStrFromUrl))],
  };
}

/**
 * Saves the message, and loads the fields that were changed elsewhere in the meantime. Returns false if the
 * message has been deleted.
 */
export async function saveIfWanted(message: MessageModel): Promise<boolean> {
  return (await message.commit()) !== undefined && !message.isMarkedAsDeleted();
}

async function uploadFiles(message: MessageModel) {
  const files = await Promise.all((message.getAttachments() ?? []).map(loadAttachmentData));
  const [loadedPreview] = await loadPreviewData(message.getPreview());
  const room = findRoom(message.getConversationId());
  const isPostedAgain = findFirstTime(message) !== undefined;
  const uploadAll = () =>
    room ? uploadAttachmentsV3(files, room, isPostedAgain) : uploadAttachmentsToFileServer(files);
  const [attachments, preview] = await Promise.all([
    files.length > 0 ? uploadAll() : [],
    room
      ? uploadLinkPreviewsV3(loadedPreview, room, isPostedAgain)
      : uploadLinkPreviewToFileServer(loadedPreview),
  ]);
  return { attachments, preview };
}

/**
 * Returns the date of an earlier attempt to send this message, or undefined if it needs a new date. If the
 * earlier attempt has arrived, others recognise the second copy by its date.
 */
export function findFirstTime(message: MessageModel): number | undefined {
  const signedAt = message.getSignedAt();
  const convo = message.getConversation();
  const isPost = convo?.isOpenGroupV2() || convo?.isPrivateAndBlinded();
  const isTooLate = isPost && NetworkTime.now() - (signedAt ?? 0) >= LONGEST_POSTING;
  return isTooLate ? undefined : signedAt;
}

/** Returns the room of a community, or undefined for other conversations. */
export function findRoom(conversationId: string): OpenGroupV2Room | undefined {
  if (!OpenGroupUtils.isOpenGroupV2(conversationId)) return undefined;
  const room = OpenGroupData.getV2OpenGroupRoom(conversationId);
  if (!room) throw new Error('Could not find this room in db');
  return room;
}
