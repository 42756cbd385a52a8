/*
 * Drives the real chat window and checks how files, voice notes and link previews behave in it.
 * Each test first fills a conversation of its own from inside the page, through `window.inbox`,
 * `window.media` and `window.timeline`, then opens that chat and acts on it with mouse and
 * keyboard. The tests share one inbox, so each uses friends with names of their own. Functions
 * given to `evaluate` run in the page and can't see variables of the test; ids therefore go in as
 * arguments and come back as results.
 */
import path from 'node:path';
import { expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from './testing/media_page';

const inbox = shareInbox({ module: path.join(import.meta.dirname, 'testing/media_page.ts') });

test("downloads a stranger's files on a click, asks for confirmation only before the first download, and shows an error if a download can't be saved", async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Ada');
    // These records have a `url` but no `path`: the file is still to be fetched.
    const file = (fileName: string) => ({
      fileName,
      contentType: 'application/pdf',
      url: 'http://127.0.0.1:9/file/1#p=1',
      size: 10,
    });
    const theirs = { type: 'incoming', source: id } as const;
    // Both files are dated 1000 minutes back, one millisecond apart, which fixes their order.
    // `sent_at` replaces the present time that `add` would otherwise set.
    const start = Date.now() - 1000 * 60_000;
    await window.media.add(id, [file('first.pdf')], { ...theirs, sent_at: start });
    await window.media.add(id, [file('second.pdf')], { ...theirs, sent_at: start + 1 });
    await window.timeline.fill(id, 110);
  });
  await inbox.openChat('Ada');
  const list = page.locator('#messages-container');
  const pills = list.getByText('Click to download file');
  // The wheel acts on whatever is under the mouse, so the pointer must be over the list before
  // scrolling.
  await list.hover();
  await expect
    .poll(async () => {
      // Scrolls further up on every attempt, because the two old messages lie above 110 others.
      await page.mouse.wheel(0, -3000);
      return pills.count();
    })
    .toBe(2);
  await pills.first().click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await list.getByText('first.pdf').waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.evaluate(() => window.inbox.fillDisk());
  // No `first()` here: a click needs exactly one match, so this also proves that the first file no
  // longer offers a download.
  await pills.click();
  await page.getByText('Something went wrong').waitFor();
  await page.evaluate(() => window.inbox.freeDisk());
  // The same button has to be there again after the failure, so that the user can retry once there
  // is space.
  await pills.click();
  await list.getByText('second.pdf').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('does not decode a huge picture, and shows the file name of a picture that could not be downloaded', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Bisi');
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    // The file has just 1080 bytes, but its header claims 120 million pixels. A check of the file
    // size alone would let it through.
    const huge = await window.media.store(window.media.pretendPicture(12_000, 10_000));
    const lost = { contentType: 'image/png', size: 10, error: true };
    await window.media.add(id, [{ ...huge, fileName: 'huge.bmp' }], own);
    // The small picture comes from the same function. That it is shown proves that the format can
    // be displayed, so the huge one is held back for its dimensions.
    await window.media.add(id, [await window.media.store(window.media.pretendPicture(9, 9))], own);
    await window.media.add(id, [{ ...lost, fileName: 'lost.png' }], own);
  });
  await inbox.openChat('Bisi');
  const list = page.locator('#messages-container');
  await list.getByText('lost.png').waitFor();
  // Waiting fails if several elements match, so exactly one of the three messages may show an
  // image.
  await list.getByRole('img').waitFor();
  await list.getByText('huge.bmp').click();
  const viewer = page.getByRole('dialog');
  await viewer.getByRole('button', { name: 'Save' }).waitFor();
  // Two buttons close the viewer: the icon in place of the picture, and the button in the corner.
  await expect.poll(() => viewer.getByRole('button', { name: 'Close' }).count()).toBe(2);
  await page.keyboard.press('Escape');
  // After Escape, the focus must return to the button that opened the viewer, or keyboard users
  // would lose their place.
  await list.locator('button:focus', { hasText: 'huge.bmp' }).waitFor();
});

test('shows every file of an album in the chat, and lists files without a preview under "Files" in the attachments', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Bola');
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    // The content is a single letter, so none of these files can be decoded, whatever type it
    // claims. The type in the record replaces that of the blob.
    const store = (fileName: string, contentType: string) =>
      window.media.store(new Blob(['x']), { fileName, contentType });
    const photo = await window.media.store(await window.media.drawPicture('Sea'));
    // The photo stands between two files without a preview, so the album has to handle both kinds
    // in one message.
    const album = [
      await store('one.heic', 'image/heic'),
      photo,
      await store('two.mov', 'video/quicktime'),
    ];
    await window.media.add(id, album, own);
    for (const [name, type] of [
      ['talk.amr', 'audio/amr'],
      ['broken.mp4', 'video/mp4'],
    ]) {
      await window.media.add(id, [await store(name, type)], own);
    }
  });
  await inbox.openChat('Bola');
  const list = page.locator('#messages-container');
  const names = ['one.heic', 'two.mov', 'talk.amr', 'broken.mp4'];
  for (const name of names) await list.getByText(name).waitFor();
  await list.getByRole('img').waitFor();
  await page.getByTestId('header-conversation-name').click();
  await page.getByText('Attachments').click();
  await page.getByRole('tab', { name: 'Files' }).click();
  for (const name of names) await page.getByRole('tabpanel').getByText(name).waitFor();
});

test('closes the viewer when a notification is clicked or the message is deleted; videos in it have no button for downloading', async () => {
  const { page } = inbox;
  // Only the id of the second message is needed: it holds the film, and is deleted at the end.
  const [, second] = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Chidi');
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    const picture = await window.media.store(await window.media.drawPicture('Sea'));
    const film = await window.media.store(await window.media.film('Sea'));
    return [
      await window.media.add(id, [picture], own),
      await window.media.add(id, [picture, film], own),
    ];
  });
  await inbox.openChat('Chidi');
  // Wait for all three pictures, so that the last one is the film's.
  const pictures = page.locator('#messages-container img');
  await expect.poll(() => pictures.count()).toBe(3);
  // The second click must not close the viewer while the film is being decrypted.
  await pictures.last().dblclick();
  const viewer = page.getByRole('dialog');
  // `evaluate` waits until the video element exists, which covers the time for decrypting. The
  // type is extended because `controlsList` may be absent from the DOM types.
  const limits = await viewer.locator('video').evaluate(element => {
    const video = element as HTMLVideoElement & { controlsList: DOMTokenList };
    return [video.disablePictureInPicture, video.controlsList.contains('nodownload')];
  });
  expect(limits).toEqual([true, true]);
  // The argument is evaluated first, so the new friend exists before the notification opens that
  // chat. The viewer is still open at that moment.
  await page.evaluate(id => window.inbox.openFromNotification(id), await inbox.addFriend('Gozie'));
  await viewer.waitFor({ state: 'detached' });
  await inbox.openChat('Chidi');
  await pictures.last().click();
  await viewer.waitFor();
  // The viewer shows the film of this very message, so it has nothing left to show once the
  // message is gone.
  await page.evaluate(id => window.timeline.remove(id), second);
  await viewer.waitFor({ state: 'detached' });
});

test('an open viewer shows a picture as soon as it has been downloaded', async () => {
  const { page } = inbox;
  const album = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Bukola');
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    const picture = await window.media.store(await window.media.drawPicture('Sea'));
    // The second file is pending and has no image yet. The chat therefore contains one `img`, and
    // the click below is unambiguous.
    return window.media.add(id, [picture, { contentType: 'image/png', pending: true }], own);
  });
  await inbox.openChat('Bukola');
  await page.locator('#messages-container img').click();
  const viewer = page.getByRole('dialog');
  const save = viewer.getByRole('button', { name: 'Save' });
  await save.waitFor();
  await page.keyboard.press('ArrowRight');
  // The disappearance of the button shows that the viewer has moved on to the pending file, which
  // can't be saved yet.
  await save.waitFor({ state: 'detached' });
  await page.evaluate(async id => {
    const draw = async (text: string) => window.media.store(await window.media.drawPicture(text));
    // `change` replaces the whole list, so the first picture has to be supplied again. The new one
    // takes the second place, where the viewer is.
    await window.media.change(id, [await draw('Sea'), await draw('Garden')]);
  }, album);
  await viewer.getByRole('img').waitFor();
  await save.waitFor();
  await page.keyboard.press('Escape');
});

test('a voice note goes on while the user scrolls up through older messages', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Hauwa');
    await window.timeline.fill(id, 500);
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    // The note is added last, below the 500 messages, and lasts a minute so that it can't end
    // during the scrolling.
    await window.media.add(id, [await window.media.store(window.media.hum(60))], own);
  });
  await inbox.openChat('Hauwa');
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  const list = page.locator('#messages-container');
  await list.hover();
  while ((await list.getByText('Message 100', { exact: true }).count()) === 0) {
    await page.mouse.wheel(0, -2000);
  }
  // A Pause button exists only while a note plays. If scrolling had removed the player, there
  // would be none.
  expect(await page.getByRole('button', { name: 'Pause', exact: true }).count()).toBe(1);
});

test('plays consecutive voice notes automatically until a call begins, and does not go on when the chat is opened again', async () => {
  const { page } = inbox;
  const caller = await page.evaluate(async () => {
    await window.inbox.addFriend('Efe');
    const id = await window.inbox.addFriend('Dayo');
    window.setSettingValue('audioAutoplay', true);
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    // The first note ends after a second and hands over to the next. The second is long enough to
    // be still playing when the call begins.
    for (const seconds of [1, 60]) {
      await window.media.add(id, [await window.media.store(window.media.hum(seconds))], own);
    }
    return id;
  });
  await inbox.openChat('Dayo');
  const notes = page.locator('#messages-container audio');
  // An `audio` element without controls is not visible, so waiting for the default state would
  // never end.
  await notes.nth(1).waitFor({ state: 'attached' });
  await page.getByRole('button', { name: 'Play', exact: true }).first().click();
  const pause = page.getByRole('button', { name: 'Pause', exact: true });
  await expect
    .poll(() => notes.nth(1).evaluate(note => !(note as HTMLAudioElement).paused))
    .toBe(true);
  await page.evaluate(pubkey => {
    // `incomingCall` is one of the changes that pause the current sound. `endCall` is not, and
    // must not start it again.
    window.inbox.tellOfCall({ change: 'incomingCall', pubkey });
    window.inbox.tellOfCall({ change: 'endCall' });
  }, caller);
  await pause.waitFor({ state: 'detached' });
  // Switching chats mounts the players anew. A note still marked as the next one to play would now
  // start by itself.
  await inbox.openChat('Efe');
  await inbox.openChat('Dayo');
  await notes.nth(1).waitFor({ state: 'attached' });
  // Wait for the metadata: before that, a missing Pause button would prove nothing, because the
  // player could not have started yet.
  await expect
    .poll(() => notes.nth(1).evaluate(note => (note as HTMLAudioElement).readyState))
    .toBeGreaterThan(0);
  expect(await pause.count()).toBe(0);
});

test('a voice note that is still being downloaded when its turn comes does not start by itself later', async () => {
  const { page } = inbox;
  const late = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Femi');
    window.setSettingValue('audioAutoplay', true);
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    await window.media.add(id, [await window.media.store(window.media.hum(0.5))], own);
    // Without a `path`, the note is not ready when the first one ends, so no next note is chosen.
    const coming = { contentType: 'audio/wav', pending: true };
    return window.media.add(id, [coming], own);
  });
  await inbox.openChat('Femi');
  const notes = page.locator('#messages-container audio');
  // Listen before the click: the note is so short that it could end before the next request to the page.
  const listener = await notes.evaluateHandle(note => ({
    end: new Promise(resolve => note.addEventListener('ended', () => resolve(undefined))),
  }));
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  await listener.evaluate(({ end }) => end);
  await page.evaluate(async id => {
    // The file arrives after its turn has passed. It lasts a minute, so a wrong start would still
    // be visible in the check below.
    await window.media.change(id, [await window.media.store(window.media.hum(60))]);
  }, late);
  await notes.nth(1).waitFor({ state: 'attached' });
  await expect
    .poll(() => notes.nth(1).evaluate(note => (note as HTMLAudioElement).readyState))
    .toBeGreaterThan(0);
  expect(await page.getByRole('button', { name: 'Pause', exact: true }).count()).toBe(0);
});

test('opens the link of a preview, unless its address is deceptive', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Emeka');
    // In the first address, the part before the `@` is a user name and the host comes after it.
    // The second has no protocol; the dialog shows it with `https` added.
    const links = { 'https://bank.example@evil.example/': 'Bank', 'example.org/garden': 'Garden' };
    for (const [url, title] of Object.entries(links)) {
      await window.media.add(id, [], { body: url, preview: [{ url, title }] });
    }
  });
  await inbox.openChat('Emeka');
  await page.getByRole('button', { name: 'Bank' }).last().click();
  // The Garden link below does open a dialog, which shows that this click was refused because of
  // its address.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await page.getByRole('button', { name: 'Garden' }).last().click();
  await page.getByRole('dialog').getByText('https://example.org/garden').waitFor();
});
