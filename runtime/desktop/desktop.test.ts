/*
 * Checks permissions, refused links, the screen size and the opening of outside targets. The tests
 * share one fixture and its window, so changes such as the permissions last beyond the test that
 * makes them. Code for the page travels as text through `window.call('run', …)`, and its result
 * comes back as the answer. The last test needs no page: it puts a fake `xdg-open` into a
 * temporary folder and reads what that program has recorded.
 */
import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { openExternal, openFolder } from './open_external';

let fixture: Fixture;
let window: FixtureWindow;

beforeAll(async () => {
  fixture = await startFixture();
  window = await fixture.openWindow();
});
afterAll(() => fixture.stop());

test('setPermissions takes effect in open windows, and denies all permissions that it does not name', async () => {
  const readStates = () =>
    window.call(
      'run',
      `const names = ['camera', 'microphone', 'notifications', 'clipboard-read'];
      const states = await Promise.all(names.map(name => navigator.permissions.query({ name })));
      return states.map(({ state }) => state);`,
    );
  await fixture.runtime.setPermissions({ camera: true, notifications: true });
  expect(await readStates()).toEqual(['granted', 'denied', 'granted', 'granted']);
  // This call replaces the earlier set instead of adding to it, so camera and notifications go
  // back to denied.
  await fixture.runtime.setPermissions({ microphone: true });
  expect(await readStates()).toEqual(['denied', 'granted', 'denied', 'granted']);
  const answer = await window.call(
    'run',
    `return navigator.requestMIDIAccess().catch(error => error.name)`,
  );
  expect(answer).toBe('NotAllowedError');
});

test('reports links to other sites instead of opening them, and ignores links that would start a program', async () => {
  const refused: string[] = [];
  window.on('linkRefused', url => refused.push(url));
  const actions = [
    `open('https://a.example/')`,
    `const link = document.body.appendChild(document.createElement('a'));
    link.href = 'https://b.example/?q=1#part';
    link.target = '_blank';
    link.click()`,
    `location.href = 'mailto:ann@example.org'`,
    `location.href = 'https://c.example/'`,
    `open('/own')`,
  ];
  for (const action of actions) await window.call('run', action);
  // The `mailto:` link and the page's own address must not be reported. Polling gives reports time
  // to arrive after the actions have run.
  await expect
    .poll(() => refused)
    .toEqual(['https://a.example/', 'https://b.example/?q=1#part', 'https://c.example/']);
  // The page has not moved, and the count of windows shows that no `open` call created another
  // one.
  expect(await window.call('run', 'return location.pathname')).toBe('/');
  expect(fixture.runtime.windows.size).toBe(1);
});

test('returns the size of the screen', async () => {
  const screen = { x: 0, y: 0, width: 1280, height: 900 };
  expect(await fixture.runtime.getDisplays()).toEqual([{ bounds: screen, workArea: screen }]);
});

test('opens only web addresses and folders, and passes each to the program as a single argument', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'opener-'));
  const calls = path.join(folder, 'calls');
  const opener = path.join(folder, 'xdg-open');
  // The script records the number of its arguments and the first one, so an address split at its
  // space would show up as a count above 1.
  await writeFile(opener, `#!/bin/sh\nprintf '%s:%s\\n' $# "$1" >> '${calls}'\n`);
  await chmod(opener, 0o700);
  const searchPath = process.env.PATH;
  // The folder comes first in the search path, so that the fake program is found before a real
  // one.
  process.env.PATH = `${folder}:${searchPath}`;
  try {
    const answers = [
      await openExternal('https://example.org/a b;touch x?$(id)'),
      await openExternal('file:///etc/passwd'),
      await openExternal('--help'),
      // This address is too long for the argument of a program.
      await openExternal(`https://example.org/${'é'.repeat(50_000)}`),
      await openFolder(folder),
      await openFolder(calls),
      await openFolder('.'),
    ];
    // Each "é" becomes "%C3%A9", so the fourth address has about 300,000 characters. `calls` is
    // refused because it is a file, and "." because it is relative.
    expect(answers).toEqual([true, false, false, false, true, false, false]);
    expect(await readFile(calls, 'utf8')).toBe(
      `1:https://example.org/a%20b;touch%20x?$(id)\n1:${folder}\n`,
    );
  } finally {
    process.env.PATH = searchPath;
    await rm(folder, { recursive: true });
  }
});
