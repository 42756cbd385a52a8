/*
 * Runs the upload and download of attachments against a test network, which all tests share and
 * into which they inject faults. Most tests make a round trip: they store bytes, build a pointer
 * from the returned URL and key, and compare what the download returns or how it fails. For the
 * older formats, the encrypted blobs are built by hand with Node's crypto, so decryption is
 * checked independently of the application's own encryption.
 */
import { createCipheriv, createHash, createHmac, randomBytes } from 'node:crypto';
import sharp from 'sharp';
import { afterEach, expect, test, vi } from 'vitest';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { was404Error } from '../../network/network_errors';
import { connectNetwork } from '../../network/testing/connect_network';
import { removeMetadata } from '../../util/file_metadata/remove_metadata';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { share } from '../../util/testing/share';
import { WorkerDiedError } from '../../webworker/worker_interface';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { decryptProfile } from './attachments_encrypter';
import { downloadAttachmentFs } from './download';
import { uploadAttachmentsToFileServer } from './upload';

const client = share(connectNetwork, 'stop');

// The network outlives a single test, so a fault left behind would disturb the next one.
afterEach(() => client.network.faults.clear());

const makeFile = (length: number) => {
  const data = new Uint8Array(randomBytes(length));
  return { data, size: length, contentType: 'image/png', fileName: 'a.png' };
};

test('uploads three files at a time, and downloads them unchanged', async () => {
  // Five files exceed the limit of three at once, and their mixed sizes would expose pointers
  // returned in the wrong order.
  const files = [1, 70_000, 3, 1_000_000, 2].map(makeFile);
  const { faults, requests } = client.network;
  const host = client.network.deployment.FILE_SERVER_HOST;
  // While the answers are held back, no upload can finish, so the count stays at the number
  // started together. `uploads` must therefore not be awaited before `answer()`.
  const answer = faults.hold({ at: host, on: 'POST /file' });
  const uploads = uploadAttachmentsToFileServer(files);
  const countUploads = () => requests.filter(({ what }) => what === 'POST /file').length;
  await expect.poll(countUploads, { timeout: 20_000 }).toBe(3);
  answer();
  const pointers = await uploads;
  expect(countUploads()).toBe(5);
  for (const [index, { key, ...pointer }] of pointers.entries()) {
    expect(pointer).toMatchObject({ size: files[index].size, contentType: 'image/png' });
    // Without `data`, the content can only come from the server.
    const stored = { ...files[index], data: undefined, url: pointer.url };
    const received = { ...stored, key: fromUInt8ArrayToBase64(key as Uint8Array) };
    const { data } = await downloadAttachmentFs(received);
    expect(Buffer.compare(data, files[index].data)).toBe(0);
  }
});

test('removes the location from a photo before the upload; if the worker crashes during the download, does not report the file as invalid', async () => {
  const photo = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
    .withExif({ IFD3: { GPSMapDatum: 'Lagos' } })
    .jpeg()
    .toBuffer();
  const [{ key, url }] = await uploadAttachmentsToFileServer([
    { data: new Uint8Array(photo), size: photo.length },
  ]);
  // The upload replaces the size with that of the stripped photo, so `photo.length` would not
  // describe the stored file.
  const size = removeMetadata(photo).length;
  const pointer = { url: url!, size, key: fromUInt8ArrayToBase64(key as Uint8Array) };
  const { data } = await downloadAttachmentFs(pointer);
  // Proves that the place name was readable in the original; otherwise the next check would pass
  // for any photo.
  expect(photo.includes('Lagos')).toBe(true);
  expect(Buffer.from(data).includes('Lagos')).toBe(false);

  const died = new WorkerDiedError('attachmentDecrypt');
  vi.spyOn(MultiEncryptWrapperActions, 'attachmentDecrypt').mockRejectedValueOnce(died);
  await expect(downloadAttachmentFs(pointer)).rejects.toBe(died);
});

test('rejects the upload of a file that cannot be read or stored', async () => {
  // A size of 10 with no data is how a stored file that can't be decrypted looks to the upload.
  const unreadable = { ...makeFile(10), data: new Uint8Array(0) };
  await expect(uploadAttachmentsToFileServer([unreadable])).rejects.toThrow('decrypted');
  client.network.faults.add({ on: 'POST /file', status: 507 });
  await expect(uploadAttachmentsToFileServer([makeFile(10)])).rejects.toThrow(
    'upload to file server v2 of a.png failed',
  );
});

test('after a failed download, tells whether the file was deleted or the server could not be reached', async () => {
  const { fileUrl } = await upload(new Uint8Array(10));
  const pointer = { url: fileUrl, isRaw: true };
  client.network.faults.add({ on: 'relay', refuse: true, times: 100 });
  const unreachable = downloadAttachmentFs(pointer);
  await expect(unreachable).rejects.toSatisfy(error => !was404Error(error as Error));
  // The second download has to reach the server to learn that the file is gone.
  client.network.faults.clear();
  // Replaces only the last path segment and keeps the fragment: `/file/12#x` becomes
  // `/file/gone#x`.
  const gone = downloadAttachmentFs({ ...pointer, url: fileUrl.replace(/[^/]+#/, 'gone#') });
  await expect(gone).rejects.toSatisfy(was404Error);
});

test('decrypts files in the older format, unless a byte was changed', async () => {
  const content = Buffer.from('twenty-five bytes of text');
  const padded = Buffer.concat([content, Buffer.alloc(541 - content.length)]);
  const [keys, iv] = [randomBytes(64), randomBytes(16)];
  const cipher = createCipheriv('aes-256-cbc', keys.subarray(0, 32), iv);
  // The 541 padded bytes become 544 in CBC, so with the 16 bytes of the IV, 560 are signed. The
  // MAC brings the blob to 592, and the digest covers all of them.
  const signed = Buffer.concat([iv, cipher.update(padded), cipher.final()]);
  const mac = createHmac('sha256', keys.subarray(32)).update(signed).digest();
  const blob = Buffer.concat([signed, mac]);
  const digest = createHash('sha256').update(blob).digest();

  // The default size of 25 tells the download where the content ends and the zero padding begins.
  const download = async (stored: Buffer, usedDigest?: Buffer, size = content.length) => {
    const { fileUrl } = await upload(stored);
    const { data } = await downloadAttachmentFs({
      url: fileUrl.split('#')[0],
      key: keys.toString('base64'),
      digest: usedDigest?.toString('base64'),
      size,
    });
    return Buffer.from(data).toString();
  };
  expect(await download(blob, digest)).toBe(content.toString());
  const changed = Buffer.from(blob);
  // Byte 20 lies behind the IV, in the ciphertext. The digest no longer fits either, but the MAC
  // error is the one expected.
  changed[20] ^= 1;
  await expect(download(changed, digest)).rejects.toThrow('Bad MAC');
  // The blob is intact here, and the wrong digest has the right length of 32 bytes.
  await expect(download(blob, keys.subarray(0, 32))).rejects.toThrow('Bad digest');
  await expect(download(blob)).rejects.toThrow('Ask sender to update');
  // A size of 542 is one more than the decrypted data holds.
  await expect(download(blob, digest, padded.length + 1)).rejects.toThrow('did not match');
});

test('decrypts profile pictures in the older format', async () => {
  const [key, nonce] = [randomBytes(32), randomBytes(12)];
  const cipher = createCipheriv('aes-256-gcm', key, nonce);
  // The blob is the nonce, the ciphertext and the tag in this order: 12 + 7 + 16 = 35 bytes.
  const encrypted = [cipher.update('picture'), cipher.final(), cipher.getAuthTag()];
  const blob = new Uint8Array(Buffer.concat([nonce, ...encrypted]));
  expect(Buffer.from(await decryptProfile(blob, new Uint8Array(key))).toString()).toBe('picture');
  await expect(decryptProfile(blob, new Uint8Array(32))).rejects.toMatchObject({
    name: 'ProfileDecryptError',
  });
});

/**
 * Stores the bytes exactly as given, bypassing the encryption and metadata removal of
 * `uploadAttachmentsToFileServer`, so that tests can choose what the server holds.
 */
async function upload(content: Uint8Array) {
  const result = await uploadFileToFsWithOnionV4(content);
  if (!result) throw new Error('the file server did not take the file');
  return result;
}
