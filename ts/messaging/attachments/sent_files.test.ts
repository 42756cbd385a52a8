/** Two people in two windows send each other files over a faulty network. */
import { createHash } from 'node:crypto';
import path from 'node:path';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { MP4 } from '../../../devnet/web_site/clips';
import type { Inbox } from '../../../tests/inbox';
import { sharePeople } from '../../../tests/shared_inbox';
import { removeMetadata } from '../../util/file_metadata/remove_metadata';
import { sleepFor } from '../../util/promise';
import type {} from './testing/files_page';

/** In bytes. A file of the maximum size would take minutes on a busy machine. */
const LARGEST_FILE = Number(process.env.LARGEST_FILE ?? 1_000_000);
/**
 * In milliseconds, for a single poll. Each test may take three times as long.
 */
const PATIENCE = 180_000;

const people = sharePeople(['Amaka', 'Bisi'], {
  module: path.join(import.meta.dirname, 'testing/files_page.ts'),
});
const [amaka, bisi] = people.inboxes;

const list = ({ page }: Inbox, friendId: string) =>
  page.evaluate(id => window.files.list(id), friendId);

/**
 * Has no limit of its own: if a message never gets through, the timeout of the test ends it. The
 * pause gives attempts that are under way time to finish.
 */
async function sendUntilAllIsSent(friendId: string): Promise<void> {
  while ((await amaka.page.evaluate(id => window.files.sendAgain(id), friendId)) > 0) {
    await sleepFor(3000);
  }
}

const MESSAGES = [
  Array.from({ length: 5 }, () => ({ contentType: 'image/png', size: 200_000 })),
  [{ contentType: 'audio/mp3', size: 300_000 }],
  [{ contentType: 'application/zip', size: LARGEST_FILE }],
  [
    { contentType: 'video/mp4', size: 500_000 },
    { contentType: 'text/plain', size: 1 },
  ],
];

test(
  "delivers every file intact and in its own message, even if nodes of the network fail and the receiver's application crashes",
  async () => {
    const [idOfAmaka, idOfBisi] = await Promise.all(people.inboxes.map(inbox => inbox.readId()));
    // Bisi writes first. So her application trusts Amaka, and downloads Amaka's files automatically.
    await bisi.page.evaluate(id => window.files.send(id, []), idOfAmaka);
    const at = people.network.deployment.FILE_SERVER_HOST;
    // The faults strike at random, so each run fails in other places. The checks below therefore
    // wait for the final state and don't count attempts.
    people.network.faults.add({ on: 'relay', refuse: true, when: () => Math.random() < 0.2 });
    people.network.faults.add({ at, status: 500, when: () => Math.random() < 0.1 });

    for (const files of MESSAGES) {
      await amaka.page.evaluate(([id, files]) => window.files.send(id, files), [
        idOfBisi,
        files,
      ] as const);
    }
    // Not awaited yet, because the receiver has to crash while messages may still be on their way.
    const sending = sendUntilAllIsSent(idOfBisi);
    const countDownloads = () =>
      people.network.requests.filter(({ what }) => what.startsWith('GET /file')).length;
    // At least three downloads have been requested by now, so the crash can interrupt some of
    // them. SIGKILL leaves the application no chance to finish or tidy up.
    await expect.poll(countDownloads, { timeout: PATIENCE }).toBeGreaterThan(2);
    bisi.application.process.kill('SIGKILL');
    await bisi.restart();
    await sending;

    // Leaves out the message without files with which Bisi opened the conversation.
    const sent = (await list(amaka, idOfBisi)).filter(({ files }) => files.length > 0);
    // Messages can arrive in another order than they were sent. Their texts consist of random file
    // names, so sorting by text pairs them up, and a message that was stored twice would make the
    // lists differ.
    const sortedByText = (messages: typeof sent) =>
      messages.toSorted((a, b) => (a.body! < b.body! ? -1 : 1));
    const readReceived = async () =>
      sortedByText((await list(bisi, idOfAmaka)).filter(({ files }) => files.length > 0));
    await expect
      .poll(readReceived, { timeout: PATIENCE, interval: 1000 })
      .toEqual(sortedByText(sent));
  },
  3 * PATIENCE,
);

test(
  'delivers an album with all names and without the location of its photo, in private chats, groups and communities',
  async () => {
    // The network is shared with the test above, whose faults would otherwise still be active.
    people.network.faults.clear();
    const [idOfAmaka, idOfBisi] = await Promise.all(people.inboxes.map(inbox => inbox.readId()));
    const { deployment, communities } = people.network;
    const room = `https://${deployment.TOLVAN_DOMAIN}/lounge`;
    const address = `${room}?public_key=${communities.key}`;
    await Promise.all(
      [amaka, bisi].map(({ page }) => page.evaluate(url => window.files.joinRoom(url), address)),
    );
    const group = await amaka.page.evaluate(id => window.files.createGroup(id), idOfBisi);

    // IFD3 holds the GPS tags of EXIF. Without such a tag, the test couldn't show that the
    // location is removed.
    const photo = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
      .withExif({ IFD3: { GPSMapDatum: 'Lagos' } })
      .jpeg()
      .toBuffer();
    // Each file has its own difficulty: content that doesn't match its type, a name with an
    // invisible right-to-left mark, a video, and a name without an extension.
    const album: [name: string, type: string, content: Buffer][] = [
      ['one.heic', 'image/heic', Buffer.from('no picture here')],
      ['صورة\u200f.jpg', 'image/jpeg', photo],
      ['three.mov', 'video/quicktime', MP4],
      ['CV', 'application/pdf', Buffer.from('%PDF')],
    ];
    // The photo is far below the maximum side length, so it is expected to arrive with its
    // original bytes except for the metadata. The digest would reveal any new encoding.
    const expected = album.map(([name, , content]) => ({
      fileName: name.replace('\u200f', ''),
      size: removeMetadata(content).length,
      error: undefined,
      digest: createHash('sha256').update(removeMetadata(content)).digest('hex'),
    }));
    // In a private chat each side files the messages under the other's ID. A group and a room have
    // the same ID for both.
    for (const [target, source] of [
      [idOfBisi, idOfAmaka],
      [group, group],
      [room, room],
    ]) {
      // Gives false until the conversation exists on Bisi's side. Waiting for true before the
      // album is sent ensures that its files are downloaded without a click.
      const trust = () => bisi.page.evaluate(id => window.files.trust(id), source);
      await expect.poll(trust, { timeout: PATIENCE }).toBe(true);
      // Arguments are serialised on their way into the page, so the contents travel as base64.
      await amaka.page.evaluate(([id, files]) => window.files.sendAlbum(id, files), [
        target,
        album.map(([name, type, content]): [string, string, string] => [
          name,
          type,
          content.toString('base64'),
        ]),
      ] as const);
      // Undefined until the message has arrived. After that, the poll goes on until each digest
      // matches, since a file that isn't downloaded yet has the digest null.
      const readAlbum = async () =>
        (await list(bisi, source)).find(({ body }) => body === 'Album')?.files;
      await expect.poll(readAlbum, { timeout: PATIENCE, interval: 1000 }).toEqual(expected);
      // Amaka's own message must contain the sizes of the files that were sent. With other sizes, her device
      // would store the copy from the swarm as a second message.
      const own = (await list(amaka, target)).find(({ body }) => body === 'Album');
      expect(own?.files.map(({ size }) => size)).toEqual(expected.map(({ size }) => size));
    }
  },
  3 * PATIENCE,
);
