/*
 * Fills a page with marker words, ends the browser in one of three ways, and then searches the
 * files under the profile folder for those words. `USE_PAGE` puts the markers where a browser
 * might store them, and `findTraces` reports each hit as marker and file name. The search runs
 * only after the browser has gone or the runtime has quit, and a planted control file shows that
 * it works.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { crashPage, findBrowserProcess, startFixture } from '../testing/fixture';

const MARKERS = ['typedsecret', 'typedname', 'typedtext', 'shownwords', 'picturebytes', 'planted'];
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg"><!--picturebytes--></svg>';

/**
 * Spreads the markers over the title, form fields, local storage, cache and address. Decoding the
 * image last makes sure that it has loaded.
 */
const USE_PAGE = `document.title = 'shownwords';
  document.body.innerHTML = '<form action="/sent"><input name="user" autocomplete="username">' +
    '<input name="pass" type="password"><textarea name="text"></textarea></form>' +
    '<p>shownwords</p><img src="/picture.svg">';
  const [user, pass, text] = document.querySelectorAll('input, textarea');
  for (const [field, typed] of [[user, 'typedname'], [pass, 'typedsecret'], [text, 'typedtext']]) {
    field.focus();
    document.execCommand('insertText', false, typed);
  }
  localStorage.setItem('typedname', 'typedtext');
  await caches.open('typedname').then(cache => cache.add('/picture.svg'));
  history.pushState({}, '', '/typedname');
  await document.querySelector('img').decode();`;

test.each(['a normal end', 'a kill', 'a crash'])('no page data is on disk after %s', async end => {
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=9999' };
  const fixture = await startFixture({ files: { '/picture.svg': { headers, body: PICTURE } } });
  onTestFinished(() => fixture.stop());
  const { runtime, profileFolder } = fixture;
  // If the browser wrote crash reports, they would go to this configuration folder, which the test searches.
  process.env.XDG_CONFIG_HOME = profileFolder;
  const window = await fixture.openWindow();
  await (await fixture.openWindow()).destroy();
  await window.call('run', USE_PAGE);
  // Wait, because the browser writes most files after a few seconds.
  await new Promise(resolve => setTimeout(resolve, 3000));

  if (end === 'a kill') {
    // Listen before the kill, since an event that fires without a listener is lost.
    const gone = new Promise(resolve => runtime.once('browserGone', resolve));
    process.kill(await findBrowserProcess(profileFolder), 'SIGKILL');
    await gone;
  } else {
    const crashed = new Promise(resolve => window.once('pageGone', resolve));
    if (end === 'a crash') {
      crashPage(window);
      await crashed;
    }
    await runtime.quit();
  }
  // Write one of the searched words to a file, to prove that `findTraces` can find it.
  await writeFile(path.join(profileFolder, 'control'), Buffer.from('planted', 'utf16le'));
  // The match is exact, so both a further hit and a missing control fail the test.
  expect(await findTraces(profileFolder)).toEqual(['planted in control']);
});

async function findTraces(folder: string): Promise<string[]> {
  const found: string[] = [];
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const content = await readFile(path.join(entry.parentPath, entry.name));
    for (const marker of MARKERS) {
      // UTF-16 adds a zero byte to each of these letters, so "planted" takes 14 bytes instead of 7
      // and the first search misses it.
      const isThere = content.includes(marker) || content.includes(marker, 0, 'utf16le');
      if (isThere) found.push(`${marker} in ${entry.name}`);
    }
    // The folder alone counts here, so a report is found even if it contains no marker.
    if (entry.parentPath.includes('Crash Reports')) found.push(`crash report in ${entry.name}`);
  }
  return found;
}
