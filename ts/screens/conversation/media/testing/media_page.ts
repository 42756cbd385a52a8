/** Fills conversations with files of every kind, in the application's own window. */
import '../../timeline/testing/timeline_page';
import { getAttachmentMetadata } from '../../../../messaging/attachments/attachment';
import { processNewAttachment } from '../../../../messaging/attachments/new_attachment';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import type { AttachmentType } from '../../../../shared/attachment_records';
import type { MessageAttributes } from '../../../../shared/message_records';

const COLOURS = ['#e07a5f', '#81b29a', '#3d405b', '#f2cc8f', '#6d597a'];

async function drawPicture(text: string, width = 1200, height = 900): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  paint(canvas.getContext('2d')!, text, width, height);
  return canvas.convertToBlob({ type: 'image/png' });
}

function paint(
  context: OffscreenCanvasRenderingContext2D | CanvasRenderingContext2D,
  text: string,
  width: number,
  height: number,
): void {
  // The length of the text picks the colour: "Sea" has 3 letters and takes the fourth, "Garden"
  // has 6 and takes the second. Pictures with different texts can thus also differ in colour.
  context.fillStyle = COLOURS[text.length % COLOURS.length];
  context.fillRect(0, 0, width, height);
  context.fillStyle = 'white';
  context.font = `${height / 5}px sans-serif`;
  context.textAlign = 'center';
  context.fillText(text, width / 2, height / 2);
}

/** Records a video of a changing text, about a second long. */
async function film(text: string): Promise<Blob> {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [320, 240];
  const context = canvas.getContext('2d')!;
  const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' });
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  // Listen before stopping. The recorder delivers its last data before the `stop` event, so
  // `pieces` is complete once this promise resolves.
  const end = new Promise(resolve => recorder.addEventListener('stop', resolve));
  recorder.start();
  for (let frame = 0; frame < 40; frame += 1) {
    // "Sea" gives "S", "Se", "Sea" and then "S" again. The canvas has to keep changing, because
    // its stream gets new frames only when something is painted.
    paint(context, text.slice(0, 1 + (frame % text.length)), 320, 240);
    // Painting once per animation frame spreads the 40 pictures over real time, which the recorder
    // measures.
    await new Promise(requestAnimationFrame);
  }
  recorder.stop();
  await end;
  return new Blob(pieces, { type: 'video/webm' });
}

/** Returns a WAV file with a tone. */
function hum(seconds: number): Blob {
  const rate = 8000;
  // Samples are unsigned bytes with silence at 128, so the tone swings between 108 and 148. One
  // second takes 8000 bytes.
  const samples = Uint8Array.from(
    { length: rate * seconds },
    (_, index) => 128 + 20 * Math.sin((index * 440 * 2 * Math.PI) / rate),
  );
  const header = new DataView(new ArrayBuffer(44));
  const writeText = (at: number, text: string) => {
    for (const [index, letter] of [...text].entries()) {
      header.setUint8(at + index, letter.charCodeAt(0));
    }
  };
  writeText(0, 'RIFF');
  // Counts what follows this field: the remaining 36 bytes of the header and the samples, so 8036
  // for one second. `true` writes the low byte first, as WAV requires.
  header.setUint32(4, 36 + samples.length, true);
  writeText(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, rate, true);
  // Bytes per second equal samples per second here, because there is one channel with one byte per
  // sample. Change this along with the sample format.
  header.setUint32(28, rate, true);
  header.setUint16(32, 1, true);
  header.setUint16(34, 8, true);
  writeText(36, 'data');
  header.setUint32(40, samples.length, true);
  return new Blob([header, samples], { type: 'audio/wav' });
}

/** Returns a tiny BMP file whose header claims the given size. */
function pretendPicture(width: number, height: number): Blob {
  const [headerSize, paletteSize] = [54, 1024];
  // The length is 54 + 1024 + 2 = 1080 bytes, whatever width and height are claimed. The buffer
  // starts with zeros, so fields and palette entries that are not set stay 0.
  const file = new DataView(new ArrayBuffer(headerSize + paletteSize + 2));
  // Written without `true`, so the high byte comes first, unlike in the numbers below.
  file.setUint16(0, 0x424d);
  file.setUint32(2, file.byteLength, true);
  file.setUint32(10, headerSize + paletteSize, true);
  file.setUint32(14, 40, true);
  file.setInt32(18, width, true);
  file.setInt32(22, height, true);
  file.setUint16(26, 1, true);
  file.setUint16(28, 8, true);
  file.setUint32(30, 1, true);
  file.setUint16(headerSize + paletteSize, 1);
  return new Blob([file], { type: 'image/bmp' });
}

const media = {
  storeBytes: (data: Uint8Array) => processNewAttachment({ data, contentType: 'application/zip' }),
  drawPicture,
  pretendPicture,
  film,
  hum,
  async store(file: Blob, record: AttachmentType = {}): Promise<AttachmentType> {
    const data = new Uint8Array(await file.arrayBuffer());
    // `record` is spread last, so its `contentType` wins over the type of the blob, and it can add
    // a `fileName`.
    return processNewAttachment({ data, contentType: file.type, ...record });
  },
  /** Adds a message with attachments. Returns its id. */
  async add(
    conversationId: string,
    attachments: AttachmentType[],
    change: Partial<MessageAttributes> = {},
  ): Promise<string> {
    const known = getAttachmentMetadata({ attachments });
    // The order matters: `change` comes last and can replace the text, the time or the sender.
    // Without it, the message has no text and is dated now.
    const message = { attachments, ...known, body: undefined, sent_at: Date.now(), ...change };
    const [id] = await window.timeline.fill(conversationId, 1, message);
    (await StoredMessages.getMessageById(id))!.dispatchMessageUpdate();
    return id;
  },
  /** Replaces the attachments of a message, as a finished download does. */
  async change(messageId: string, attachments: AttachmentType[]): Promise<void> {
    // The id must belong to a stored message; for an unknown one, the next line throws.
    const message = (await StoredMessages.getMessageById(messageId))!;
    message.set({ attachments });
    await message.commit();
  },
  /** Moves a chat to the top of the list, as a new message does. */
  async moveToTop(conversationId: string): Promise<void> {
    const convo = ConvoHub.use().getOrThrow(conversationId);
    convo.setActiveAt(Date.now());
    await convo.commit();
  },
  /** Returns the text and the number of files of each message. */
  async look(conversationId: string): Promise<string[]> {
    // Reads with a limit of 100 messages. One with the text "Hi" and no attachments becomes "Hi, 0
    // files".
    const what = { conversationId, limit: 100, skipTimerInit: true };
    const messages = await StoredMessages.getLastMessagesByConversation(what);
    return messages.map(
      message => `${message.get('body')}, ${message.get('attachments')?.length ?? 0} files`,
    );
  },
};

declare global {
  interface Window {
    media: typeof media;
  }
}

// Functions that a test runs in the page can't import modules of the test, so they reach these
// helpers through the window.
window.media = media;
