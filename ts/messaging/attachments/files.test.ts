/*
 * Runs the link preview, GIF and attachment code inside a real page, against a simulated network
 * whose web site answers with whatever a test has put in `network.site.pages`. The network and the
 * inbox are started once and shared, so pages, settings and the log of requests carry over from
 * one test to the next. The tests reach the code through `window.files`, and some also type and
 * click as a user would. Files and pictures cross between Node and the page as base64 text.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HOSTS } from '../../../devnet/deployment';
import { type Network, startNetwork } from '../../../devnet/network';
import { MP4 } from '../../../devnet/web_site/clips';
import type { SitePage } from '../../../devnet/web_site/web_site';
import { type Inbox, startInbox } from '../../../tests/inbox';
import type {} from './testing/files_page';

let network: Network;
let inbox: Inbox;
let folder: string;

beforeAll(async () => {
  network = await startNetwork();
  folder = await mkdtemp(path.join(tmpdir(), 'zelto-certificate-'));
  const certificate = path.join(folder, 'site.pem');
  // Node reads NODE_EXTRA_CA_CERTS only when a process starts, so the certificate must be on the
  // disk before `startInbox`.
  await writeFile(certificate, network.site.certificate);
  inbox = await startInbox({
    module: path.join(import.meta.dirname, 'testing/files_page.ts'),
    config: { deployment: network.deployment, giphyApiKey: 'any' },
    env: { NODE_EXTRA_CA_CERTS: certificate, VESSA_CAN_TOGGLE_GIPHY: '1' },
  });
}, 120_000);
afterAll(async () => {
  // `inbox` is still unset if `beforeAll` failed earlier. The optional call lets the network and
  // the folder be cleaned up even then.
  await inbox?.stop();
  await network.stop();
  await rm(folder, { recursive: true });
});

/**
 * The callback runs in the page and can't see variables of this file, so the URL and the patience
 * are passed as one argument. `as const` keeps it a pair of a string and a number.
 */
const fetchMetadata = (pathname: string, patienceMs = 5000) =>
  inbox.page.evaluate(([url, patienceMs]) => window.files.fetchMetadata(url, patienceMs), [
    network.site.origin + pathname,
    patienceMs,
  ] as const);

test('reads the title and the picture of a page after a redirect', async () => {
  // The target is relative and has a fragment, yet the picture's address must come out absolute.
  network.site.pages.set('/moved', { status: 302, headers: { Location: '/#top' } });
  const imageHref = `${network.site.origin}/picture.gif`;
  const title = 'A page on this machine';
  expect(await fetchMetadata('/moved')).toEqual({ title, imageHref });
  const image = await inbox.page.evaluate(url => window.files.fetchImage(url), imageHref);
  expect(image).toEqual({ data: 201, contentType: 'image/gif' });
});

/** The browser's HTML parser would need minutes for these tags. */
const HOSTILE_TAGS =
  Array.from({ length: 800 }, (_, index) => `<b a${index}>`).join('') + '<p>x'.repeat(2500);
/**
 * In Latin-1, "é" is the single byte E9, which is not valid UTF-8 here, so the title is right only
 * if the declared charset is used. The row with a charset in the headers cuts off the first 28
 * bytes, and with them the declaration.
 */
const latin = Buffer.from('<meta charset="windows-1252"><title>Caf\u00e9</title>', 'latin1');

// Each row holds a description, the page to serve and the expected title, or null for none. A
// title of 99,999 letters is cut to 500. A short page that falls silent gives null, but one that
// falls silent after some 600,000 bytes gives its title, so reading must stop at a limit below
// that.
test.each<[string, SitePage, string | null]>([
  ['a declared charset', { body: latin, headers: { 'Content-Type': 'text/html' } }, 'Café'],
  ['an unknown charset', { body: '<meta charset="x-none"><title>Café</title>' }, 'Café'],
  [
    'a charset in the headers',
    { body: latin.subarray(28), headers: { 'Content-Type': 'TEXT/HTML; Charset=Latin1' } },
    'Café',
  ],
  ['no title', { body: '<p>nothing to see' }, null],
  ['a title without an end', { body: `<title>${'é'.repeat(99_999)}` }, 'é'.repeat(500)],
  [
    'tags that hide others',
    {
      body: `<!-- <title>no</title> --><script>"<title>no</title>"</script><svg><title>no</title></svg>
        <TITLE lang=en> Fish\n&amp; <b>chips </TITLE>`,
    },
    'Fish & <b>chips',
  ],
  ['thousands of open tags', { body: `<title>a</title>${HOSTILE_TAGS}` }, 'a'],
  ['thousands of open quotes', { body: `<title>a</title>${'<meta a="'.repeat(50_000)}` }, 'a'],
  ['a blank title', { body: '<meta property="og:title" content=" "><title>a</title>' }, 'a'],
  [
    'a download',
    { body: '<title>a</title>', headers: { 'Content-Disposition': 'attachment' } },
    null,
  ],
  ['another type', { body: '<title>a</title>', headers: { 'Content-Type': 'text/plain' } }, null],
  ['an error', { status: 500, body: '<title>a</title>' }, null],
  ['a plain redirect', { status: 301, headers: { Location: 'http://127.0.0.1/' } }, null],
  ['a redirect to itself', { status: 301, headers: { Location: '/page#a' } }, null],
  ['a connection that breaks off', { body: '<title>half', ending: 'break' }, 'half'],
  ['a page that never ends', { body: '<title>half', ending: 'silence' }, null],
  [
    'a page without end',
    { body: `<title>a</title>${' '.repeat(600_000)}`, ending: 'silence' },
    'a',
  ],
])('fetchLinkPreviewMetadata returns the right title for %s', async (_what, page, title) => {
  network.site.pages.set('/page', page);
  // Rows without a title get one second, so that the silent page is given up soon. `?? null`
  // treats missing metadata and a missing title alike.
  expect((await fetchMetadata('/page', title ? 20_000 : 1000))?.title ?? null).toBe(title);
});

test('for a link preview, parses a slowly loading website only once, after all of it has arrived', async () => {
  const { page } = inbox;
  await page.evaluate(() => {
    const { parseFromString } = DOMParser.prototype;
    Object.assign(window, { parsedPages: 0 });
    // This can't be an arrow function, because the native method needs the parser as `this`. The
    // count is kept on `window`, where the later `evaluate` call can read it.
    DOMParser.prototype.parseFromString = function (...args) {
      Object.assign(window, { parsedPages: Reflect.get(window, 'parsedPages') + 1 });
      return parseFromString.apply(this, args);
    };
  });
  // These 44,019 bytes are sent 1000 at a time, so parsing after every piece would count about 45
  // instead of 1.
  const body = `<title>slow</title>${'<p>text</p>'.repeat(4000)}`;
  network.site.pages.set('/page', { body, trickle: { bytes: 1000, pauseMs: 1 } });
  expect((await fetchMetadata('/page', 20_000))?.title).toBe('slow');
  expect(await page.evaluate(() => Reflect.get(window, 'parsedPages'))).toBe(1);
});

test('fetches a link preview only after the whole link has been typed, and repeats failed requests', async () => {
  const { page } = inbox;
  const { site, requests } = network;
  await page.evaluate(async () => {
    await window.inbox.addFriend('Bisi');
    await window.setSettingValue('link-preview-setting', true);
    await window.setSettingValue('hasGiphyIntegrationEnabled', true);
  });
  await page.getByRole('button', { name: 'Bisi' }).first().click();
  await page.getByRole('textbox', { name: 'Message', exact: true }).click();
  site.pages.set('/me', { body: '<title>All about me</title>' });
  // The pause between keys gives the application time to see unfinished links such as "/m". The
  // space ends the link.
  await page.keyboard.type(`${site.origin}/me `, { delay: 20 });
  await page.getByTestId('staged-link-preview').getByText('All about me').waitFor();
  const asked = requests.filter(({ at }) => at === HOSTS.site).map(({ what }) => what);
  // Skips the requests of earlier tests, the last of which asked for "/page". A request for an
  // unfinished link would appear in this list.
  expect(asked.slice(asked.lastIndexOf('GET /page') + 1)).toEqual(['GET /me']);

  // The first request for the page fails, as without a network. The preview appears after another attempt.
  await page.getByRole('button', { name: 'Close' }).click();
  site.pages.set('/you', { body: '<title>All about you</title>' });
  network.faults.add({ at: HOSTS.site, on: 'GET /you', refuse: true, times: 1 });
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill(`${site.origin}/you `);
  await page.getByTestId('staged-link-preview').getByText('All about you').waitFor();

  site.pages.set('/v1/gifs/trending', { status: 500 });
  await page.getByRole('button', { name: 'GIF' }).click();
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  // Without this entry the site gives its own answer again, so it must go before the click on
  // "Retry".
  site.pages.delete('/v1/gifs/trending');
  await retry.click();
  await page.locator('video').first().waitFor();
  await page.keyboard.press('Escape');
});

const store = (content: Buffer, contentType: string) =>
  inbox.page.evaluate(
    ([base64, contentType]) => window.files.store(base64, contentType),
    [content.toString('base64'), contentType],
  );

test('stores the first frame of a video as its thumbnail, and a broken video without a thumbnail', async () => {
  const film = await store(MP4, 'video/mp4');
  const picture = { contentType: 'image/webp', path: expect.any(String) };
  expect(film).toMatchObject({
    width: 64,
    height: 48,
    screenshot: { ...picture, width: 64, height: 48 },
    thumbnail: { ...picture, width: 200, height: 200 },
    duration: '1 second',
  });
  const frame = await inbox.page.evaluate(path => window.files.read(path), film.screenshot!.path);
  // Decodes the picture to raw pixels, so `data[0]` is the red value of the top left one. Teal has
  // hardly any red, and the margin up to 40 allows for lossy compression.
  const { data } = await sharp(Buffer.from(frame, 'base64'))
    .raw()
    .toBuffer({ resolveWithObject: true });
  // The first frame of the video is teal.
  expect(data[0]).toBeLessThan(40);

  // Storing these 14 bytes must still succeed, with the failure reported as text in `duration`.
  const broken = await store(Buffer.from('no film at all'), 'video/mp4');
  expect(broken).toMatchObject({ thumbnail: null, screenshot: null, size: 14 });
  expect(broken.duration).toContain('Error');
});
