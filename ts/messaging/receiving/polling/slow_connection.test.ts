/*
 * Receives messages and uploads a file over a slowed line, to check that transfers may last longer
 * than the configured time-outs.
 */
import { expect, test } from 'vitest';
import { SlowLine } from '../../../../devnet/slow_line';
import { uploadFileToFsWithOnionV4 } from '../../../network/file_server/file_server_api';
import { networkTimings } from '../../../network/network_timings';
import { StoredMessages } from '../../messages/stored_messages';
import { connectMessenger } from '../../testing/connect_messenger';

test('receives many messages and uploads a photo, although both take much longer than the time-outs', async () => {
  const page = await connectMessenger();
  await page.poll();
  const sendText = (_: unknown, number: number) =>
    page.write(2, { body: `${number} ${'Good morning! '.repeat(40)}` });
  // The messages are sent before the line gets slow, so that just receiving and uploading happen
  // under these conditions.
  await Promise.all(Array.from({ length: 30 }, sendText));
  Object.assign(networkTimings, { retrieveTimeout: 500, fileTimeout: 500 });
  page.network.faults.add({ line: new SlowLine(20, 100) });

  const friend = await page.makeId(2);
  const countMessages = async () => {
    await page.poll();
    return (await StoredMessages.getMessagesByConversation(friend)).messages.length;
  };
  // Polls again until the count is 30, because a single poll need not bring all the messages.
  await expect.poll(countMessages, { timeout: 20_000 }).toBe(30);
  expect(await uploadFileToFsWithOnionV4(new Uint8Array(40_000))).toBeTruthy();
  await page.end();
}, 60_000);
