/** Functions that the tests of files call in the main window. */
import '../../../../tests/inbox_page';
import { UserUtils } from '../../../identity/user';
import { FetchDestination, insecureNodeFetch } from '../../../network/insecure_node_fetch';
import type { AttachmentType } from '../../../shared/attachment_records';
import { toHex } from '../../../util/string';
import { uuidV4 } from '../../../util/uuid';
import { joinOpenGroupV2WithUIEvents } from '../../communities/join';
import { ConvoHub } from '../../conversations/registry';
import { createGroup } from '../../groups/create_group';
import { fetchLinkPreviewImage, fetchLinkPreviewMetadata } from '../../link_previews/fetch_preview';
import type { FetchFn } from '../../link_previews/follow_redirects';
import { StoredMessages } from '../../messages/stored_messages';
import { retrySend } from '../../sending/resend';
import { sendMessage } from '../../sending/send_message';
import { getAudioDuration, getVideoDuration } from '../media_files';
import { getFileAndStoreLocally, processNewAttachment } from '../new_attachment';
import { readAttachmentData } from '../stored_files';

/**
 * `crypto.getRandomValues` throws if more bytes are requested in one call.
 */
const MOST_RANDOM_BYTES = 65_536;

const fetchFn: FetchFn = (url, fetchOptions) =>
  insecureNodeFetch({ url, fetchOptions, destination: FetchDestination.PUBLIC, caller: 'test' });

/**
 * The tests call these from another process, so arguments and results must survive serialisation.
 * That is why contents are passed as base64 or reduced to a length or a digest.
 */
const files = {
  fetchMetadata: (url: string, patienceMs: number) =>
    fetchLinkPreviewMetadata(fetchFn, url, AbortSignal.timeout(patienceMs)),
  async fetchImage(url: string) {
    const image = await fetchLinkPreviewImage(fetchFn, url, AbortSignal.timeout(5000));
    return image && { ...image, data: image.data.length };
  },
  async store(base64: string, contentType: string) {
    const stored = await processNewAttachment({ data: Uint8Array.fromBase64(base64), contentType });
    // Every type that isn't audio is measured as a video. A failure becomes its text in
    // `duration`, so the test still gets the stored record and can check the error.
    const duration = await (contentType.startsWith('audio') ? getAudioDuration : getVideoDuration)({
      objectUrl: stored.path,
      contentType,
    }).catch(String);
    return { ...stored, duration };
  },
  read: async (path: string) => (await readAttachmentData(path)).toBase64(),

  joinRoom: (url: string) => joinOpenGroupV2WithUIEvents(url, false),
  async createGroup(friendId: string): Promise<string> {
    const us = UserUtils.getOurPubKeyStrFromCache();
    const members = [friendId, us];
    return createGroup({ groupName: 'Family', members, us, inviteAsAdmin: false });
  },
  /** Lets the files of a conversation be downloaded automatically. Returns false if it doesn't exist yet. */
  trust(conversationId: string): boolean {
    // Uses `get` and not `getOrThrow`, because a test polls this while the conversation may not
    // have arrived yet.
    const convo = ConvoHub.use().get(conversationId);
    convo?.setIsTrustedForAttachmentDownload(true);
    return Boolean(convo);
  },
  /** Sends files as the composer does. */
  async sendAlbum(conversationId: string, album: [name: string, type: string, base64: string][]) {
    const attachments: AttachmentType[] = [];
    for (const [fileName, contentType, base64] of album) {
      // With its type set, a file that isn't a picture skips the scaling without being decoded.
      // The loop stores one file after the other, which keeps the order of the album.
      const file = new File([Uint8Array.fromBase64(base64)], fileName, { type: contentType });
      const chosen = { file, contentType, fileName, isVoiceMessage: false };
      attachments.push(await getFileAndStoreLocally(chosen));
    }
    await sendMessage(ConvoHub.use().getOrThrow(conversationId), { body: 'Album', attachments });
  },

  /** Sends a message with files of these types and sizes. Their contents are random. */
  async send(friendId: string, chosen: Array<{ contentType: string; size: number }>) {
    const attachments: AttachmentType[] = [];
    for (const { contentType, size } of chosen) {
      // The subtype serves as the extension, so `audio/mp3` gives "….mp3". The random part makes
      // the text of the message unique, and the test sorts by that text.
      const fileName = `${uuidV4()}.${contentType.split('/')[1]}`;
      const file = await (contentType === 'image/png' ? drawNoise(size) : makeNoise(size));
      // This file has no type, so `autoScaleFile` tries to decode even noise, fails and leaves the
      // bytes as they are.
      const stored = await getFileAndStoreLocally({
        file: new File([file], fileName),
        contentType,
        fileName,
        isVoiceMessage: contentType.startsWith('audio'),
      });
      attachments.push(stored);
    }
    const convo = ConvoHub.use().getOrThrow(friendId);
    // Set before sending, so that files which the friend sends later are downloaded automatically.
    convo.setIsTrustedForAttachmentDownload(true);
    await sendMessage(convo, {
      body: attachments.map(({ fileName }) => fileName).join(' '),
      attachments,
    });
  },

  /** Sends failed messages again. Returns the number of messages that are not sent yet. */
  async sendAgain(friendId: string): Promise<number> {
    const messages = await loadMessages(friendId);
    // Only failed messages are retried. One that is still under way is left alone, as a retry
    // would start a second attempt, but it counts as not sent below.
    for (const message of messages) if (message.hasErrors()) await retrySend(message);
    return messages.filter(message => !message.get('sent')).length;
  },

  /** Returns the text of each message, and the digest of each file that has arrived. */
  async list(friendId: string) {
    const messages = await loadMessages(friendId);
    return Promise.all(
      messages.map(async message => ({
        body: message.get('body'),
        files: await Promise.all((message.getAttachments() ?? []).map(describeFile)),
      })),
    );
  },
};

/**
 * Messages beyond the latest 100 are neither listed nor sent again.
 */
async function loadMessages(conversationId: string) {
  return StoredMessages.getLastMessagesByConversation({ conversationId, limit: 100 });
}

/**
 * The digest is null as long as there is no path, which tells a file that hasn't arrived from an
 * empty one. A file that can't be decrypted has the digest of empty content.
 */
async function describeFile({ path, fileName, size, error }: AttachmentType) {
  const content = path ? await readAttachmentData(path) : new Uint8Array();
  const digest = await crypto.subtle.digest('SHA-256', content as Uint8Array<ArrayBuffer>);
  return { fileName, size, error, digest: path ? toHex(digest) : null };
}

/**
 * Fills the size in chunks, the last of which holds the rest. For 200,000 bytes these are three
 * chunks of 65,536 and one of 3,392.
 */
async function makeNoise(size: number): Promise<Blob> {
  const noise = Array.from({ length: Math.ceil(size / MOST_RANDOM_BYTES) }, (_, index) =>
    crypto.getRandomValues(
      new Uint8Array(Math.min(MOST_RANDOM_BYTES, size - index * MOST_RANDOM_BYTES)),
    ),
  );
  return new Blob(noise);
}

/**
 * Draws a square with four bytes per pixel. For 200,000 bytes the side is √50,000, rounded up to
 * 224, which gives 200,704 bytes of pixels. Noise hardly compresses, so the PNG stays large,
 * though smaller than that because its alpha is constant.
 */
async function drawNoise(size: number): Promise<Blob> {
  const side = Math.ceil(Math.sqrt(size / 4));
  const noise = await (await makeNoise(side * side * 4)).arrayBuffer();
  const canvas = new OffscreenCanvas(side, side);
  // Every fourth value is the alpha. It is made opaque, since a canvas would round the colours of
  // translucent pixels.
  const pixels = new Uint8ClampedArray(noise).map((value, index) =>
    index % 4 === 3 ? 255 : value,
  );
  // The height follows from the number of values, which must therefore be a multiple of four times
  // the side.
  canvas.getContext('2d')?.putImageData(new ImageData(pixels, side), 0, 0);
  return canvas.convertToBlob();
}

/**
 * The test imports the types of this module for this declaration alone, so that it can use
 * `window.files` in its callbacks.
 */
declare global {
  interface Window {
    files: typeof files;
  }
}

window.files = files;
