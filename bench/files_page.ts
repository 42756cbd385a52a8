/** The part of the file benchmark that runs in the main window. */
import '../tests/inbox_page';
import { attachmentFolder } from '../ts/data/attachment_folder';
import { getSodiumRenderer } from '../ts/identity';
import { processNewAttachment } from '../ts/messaging/attachments/new_attachment';
import {
  readAttachmentData,
  writeNewAttachmentData,
} from '../ts/messaging/attachments/stored_files';
import {
  decryptAttachmentBufferNode,
  encryptAttachmentBufferNode,
} from '../ts/webworker/workers/browser/util/attachment_file';

const ROUNDS = 15;

let fileCount = 0;

/** Writes a file without encryption. Returns its name. */
async function send(data: Uint8Array): Promise<string> {
  const name = `bench/${++fileCount}`;
  await attachmentFolder.writeFile(name, data);
  return name;
}

const files = {
  /**
   * Returns how many milliseconds it takes to write and read an encrypted file, to write and read a plain
   * one, and only to encrypt and decrypt.
   */
  async measureStoring(size: number): Promise<number[]> {
    await getSodiumRenderer();
    const data = new Uint8Array(size).map((_, index) => index * 31);
    const key = new Uint8Array(32);
    return measure(
      async () => void (await readAttachmentData(await writeNewAttachmentData(data))),
      async () => void (await attachmentFolder.readFile(await send(data))),
      async () => {
        const { encryptedBufferWithHeader } = encryptAttachmentBufferNode(key, data)!;
        decryptAttachmentBufferNode(key, encryptedBufferWithHeader);
      },
    );
  },
  /**
   * Returns two times in milliseconds: for processing a picture until its thumbnail is stored, and for only
   * writing the bytes of the picture.
   */
  measureThumbnail(picture: string): Promise<number[]> {
    const data = Uint8Array.fromBase64(picture);
    return measure(
      async () => void (await processNewAttachment({ data, contentType: 'image/jpeg' })),
      async () => void (await send(data)),
    );
  },
};

/**
 * Returns the median time of each task. Alternates between the tasks, so that other work of the machine slows
 * down all of them.
 */
async function measure(...tasks: Array<() => Promise<void>>): Promise<number[]> {
  const times: number[][] = tasks.map(() => []);
  for (let round = 0; round < ROUNDS; round++) {
    for (const [index, task] of tasks.entries()) {
      const start = performance.now();
      await task();
      times[index].push(performance.now() - start);
    }
  }
  return times.map(list => list.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]);
}

declare global {
  interface Window {
    benchFiles: typeof files;
  }
}

window.benchFiles = files;
