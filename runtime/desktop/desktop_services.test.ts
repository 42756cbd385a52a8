/** Tests tray, notifications, power and file dialogs with a fake desktop. */
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { showSaveDialog } from '../dialogs/file_dialog';
import { startTestBus } from '../testing/bus';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { Bus, getSessionBus } from './dbus/bus';
import { Variant } from './dbus/values';
import { blockSuspension, onResume } from './power';
import { createTray } from './tray';

let stopBus: () => Promise<void>;
/**
 * The test's own connection, on which it plays the services of a desktop: tray, notifications,
 * screen saver and file dialogs.
 */
let desktop: Bus;
let fixture: Fixture;
let window: FixtureWindow;

beforeAll(async () => {
  // The bus has to run before anything connects to it, and it stops last for the same reason.
  stopBus = await startTestBus();
  desktop = await Bus.open('session');
  fixture = await startFixture();
  window = await fixture.openWindow();
});
afterAll(async () => {
  await fixture.stop();
  desktop.close();
  await stopBus();
});

test('shows the tray icon and its menu, and passes clicks on them to the application', async () => {
  const icon = path.join(fixture.profileFolder, 'icon.png');
  const background = { r: 1, g: 2, b: 3, alpha: 1 };
  const picture = sharp({ create: { width: 1, height: 2, channels: 4, background } });
  await writeFile(icon, await picture.png().toBuffer());
  const happened: string[] = [];
  const options = {
    id: 'notes',
    title: 'Notes',
    icon,
    items: [{ label: 'Hide_me', action: () => happened.push('hide') }],
    onClick: () => happened.push('click'),
  };
  const tray = (await createTray(options))!;
  // Nobody owns the name of the watcher yet, so the tray exists without being shown.
  expect(tray.isShown()).toBe(false);

  const icons: string[] = [];
  const watcher = 'org.kde.StatusNotifierWatcher';
  // Export the object before claiming the name, because the tray may call it as soon as the name
  // has an owner.
  desktop.export('/StatusNotifierWatcher', {
    [watcher]: {
      methods: {
        RegisterStatusNotifierItem: (name: string) => {
          icons.push(name);
          return [''];
        },
      },
      properties: { IsStatusNotifierHostRegistered: () => new Variant('b', true) },
    },
  });
  await desktop.claimName(watcher);
  await expect.poll(() => tray.isShown()).toBe(true);
  // The tray registers under a bus name, which is where the calls below have to go.
  const [destination] = icons;
  const item = {
    destination,
    path: '/StatusNotifierItem',
    interface: 'org.kde.StatusNotifierItem',
  };
  const [properties] = await desktop.call(
    { ...item, interface: 'org.freedesktop.DBus.Properties' },
    'GetAll',
    's',
    item.interface,
  );
  const { IconPixmap, Menu } = Object.fromEntries(properties as Map<string, Variant>);
  // The tray wants opacity first, then red, green and blue. One by two pixels of four bytes give
  // these eight bytes.
  expect(IconPixmap.value).toEqual([[1, 2, new Uint8Array([255, 1, 2, 3, 255, 1, 2, 3])]]);
  await desktop.call(item, 'Activate', 'ii', 0, 0);

  const menu = { destination, path: String(Menu.value), interface: 'com.canonical.dbusmenu' };
  const readMenu = async () => {
    const [, layout] = await desktop.call(menu, 'GetLayout', 'iias', 0, -1, []);
    // An item of the menu has the same shape as the menu itself, an id, details and children, but
    // is wrapped in a variant.
    const [, , items] = layout as [number, unknown, Variant<[number, Map<string, Variant>]>[]];
    return items.map(({ value: [id, details] }) => [id, details.get('label')?.value]);
  };
  // The underscore of "Hide_me" is doubled, because a single one would mark the next letter as a
  // keyboard shortcut.
  expect(await readMenu()).toEqual([[1, 'Hide__me']]);
  // The id 1 comes from the layout just read, and the event on it has to run the action of
  // "Hide_me".
  await desktop.call(menu, 'Event', 'isvu', 1, 'clicked', new Variant('i', 0), 0);
  expect(happened).toEqual(['click', 'hide']);

  let updates = 0;
  // Listen before changing the items, or the signal could be sent before anyone hears it.
  await desktop.listen({ interface: menu.interface, member: 'LayoutUpdated' }, () => updates++);
  tray.setItems([{ label: 'Show' }]);
  await expect.poll(() => updates).toBe(1);
  expect(await readMenu()).toEqual([[1, 'Show']]);
  tray.destroy();
  // Destroying the tray also gives up its name on the bus, which may take a moment.
  await expect.poll(() => desktop.hasOwner(destination)).toBe(false);
});

test('shows notifications with plain text and a picture, and reports a click to the page', async () => {
  const service = {
    path: '/org/freedesktop/Notifications',
    interface: 'org.freedesktop.Notifications',
  };
  const shown: unknown[][] = [];
  const closed: number[] = [];
  // This text runs in the page, where `args` are the values passed after it: first the icon, then
  // an optional title. The body contains markup and, through `\\0`, a zero byte.
  const notify = `page.showNotification({
    title: args[1] ?? 'A & B',
    body: '<b>1 < 2</b>\\0',
    icon: args[0],
    onClick: () => { globalThis.clicks = (globalThis.clicks ?? 0) + 1 },
  })`;
  // There is no notification service yet, so this must do nothing.
  await window.call('run', notify, undefined, 'For nobody');

  desktop.export(service.path, {
    [service.interface]: {
      methods: {
        GetCapabilities: () => ['as', ['body', 'body-markup']],
        // `push` returns the new length, so the ids count up from 1 and an id is always the index
        // in `shown` plus 1.
        Notify: (...notification: unknown[]) => ['u', shown.push(notification)],
        CloseNotification: (id: number) => {
          closed.push(id);
          return [''];
        },
      },
    },
  });
  await desktop.claimName(service.interface);
  const background = { r: 9, g: 8, b: 7, alpha: 1 };
  const picture = sharp({ create: { width: 2, height: 1, channels: 4, background } }).png();
  const icon = `data:image/png;base64,${(await picture.toBuffer()).toString('base64')}`;
  // Show two notifications, which connect to the service at the same moment.
  await window.call('run', `${notify}; ${notify}`, icon);
  // Finds the id by title, so a late "For nobody" could not be mistaken for the right one. Without
  // a match, -1 + 1 gives 0, which the poll below takes as not yet shown.
  const findId = () => shown.findIndex(notification => notification[3] === 'A & B') + 1;
  await expect.poll(findId).toBeGreaterThan(0);
  const [, , , , body, actions, hints] = shown[findId() - 1];
  // The markup is escaped because the service lists `body-markup`. The zero byte is gone, because
  // the writer of D-Bus texts removes it.
  expect([body, actions]).toEqual(['&lt;b&gt;1 &lt; 2&lt;/b&gt;', ['default', '']]);
  const image = (hints as Map<string, Variant>).get('image-data')?.value;
  // Width 2, height 1 and 8 bytes per row, which is 2 pixels of 4 channels. Unlike in the tray
  // icon, opacity comes last.
  expect(image).toEqual([2, 1, 8, true, 8, 4, new Uint8Array([9, 8, 7, 255, 9, 8, 7, 255])]);

  // Only one of the two notifications is clicked, so the page must count exactly one click.
  desktop.signal({ ...service, member: 'ActionInvoked' }, 'us', findId(), 'default');
  await expect.poll(() => window.call('run', 'return globalThis.clicks')).toBe(1);
  // Reloading the page closes its notifications.
  await window.reload();
  // The other notification closes as well, so check that the list contains this id instead of
  // comparing the whole list.
  await expect.poll(() => closed).toContain(findId());
});

test('can keep the computer awake, and reports when it wakes up', async () => {
  const request = { appName: 'Notes', reason: 'A call' };
  // Without a screen saver service there is nothing to hold, which is reported as null instead of
  // an error.
  expect(await blockSuspension(request)).toBeNull();
  const happened: unknown[] = [];
  // Builds a method that records its name and arguments and returns a fixed answer.
  const note =
    (answer: [string, ...unknown[]], name: string) =>
    (...args: unknown[]) => {
      happened.push([name, ...args]);
      return answer;
    };
  desktop.export('/org/freedesktop/ScreenSaver', {
    'org.freedesktop.ScreenSaver': {
      methods: { Inhibit: note(['u', 7], 'Inhibit'), UnInhibit: note([''], 'UnInhibit') },
    },
  });
  await desktop.claimName('org.freedesktop.ScreenSaver');
  (await blockSuspension(request))?.release();
  // The 7 that `Inhibit` returned has to come back in `UnInhibit`, because it tells the service
  // which request ends.
  await expect
    .poll(() => happened)
    .toEqual([
      ['Inhibit', 'Notes', 'A call'],
      ['UnInhibit', 7],
    ]);

  let resumes = 0;
  const stop = onResume(() => resumes++);
  const sleep = {
    path: '/org/freedesktop/login1',
    interface: 'org.freedesktop.login1.Manager',
    member: 'PrepareForSleep',
  };
  // `onResume` does not tell when it has begun to listen, and earlier signals are lost. So each
  // attempt sends the pair again: true before sleeping, false after waking up. Several pairs may
  // get through, hence no exact count.
  await expect
    .poll(() => {
      desktop.signal(sleep, 'b', true);
      desktop.signal(sleep, 'b', false);
      return resumes;
    })
    .toBeGreaterThan(0);
  stop();
});

test('keeps running if the system bus refuses to report when the computer wakes up', async () => {
  const settings = path.join(fixture.profileFolder, 'bus.conf');
  // With a limit of 0 match rules, this bus accepts connections but refuses each request to listen
  // for signals.
  await writeFile(
    settings,
    `<busconfig>
      <include>/usr/share/dbus-1/session.conf</include>
      <limit name="max_match_rules_per_connection">0</limit>
    </busconfig>`,
  );
  // Keep the addresses of the shared bus, so that the next test can use it again.
  const { DBUS_SESSION_BUS_ADDRESS, DBUS_SYSTEM_BUS_ADDRESS } = process.env;
  const stopStrictBus = await startTestBus(`--config-file=${settings}`);
  // The refusal must end up as a logged error and not as an unhandled one, so the test catches the
  // log and searches it.
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const stop = onResume(() => {});
  await expect.poll(() => String(complaints.mock.calls)).toContain('match rules');
  stop();
  complaints.mockRestore();
  await stopStrictBus();
  Object.assign(process.env, { DBUS_SESSION_BUS_ADDRESS, DBUS_SYSTEM_BUS_ADDRESS });
});

test("asks in the desktop's own dialog where to save a file, once after a double click, and again if that dialog got lost", async () => {
  // Paths cannot contain the colon and dots of a bus name, so ":1.5" becomes "1_5" in the path of
  // a request.
  const sender = (await getSessionBus()).name.slice(1).replaceAll('.', '_');
  const asked: unknown[] = [];
  // Each dialog takes the next entry. Code 0 brings a file, and code 1 stands for a dialog that
  // ended without one.
  const answers: [code: number, uris: string[]][] = [
    [0, ['file:///tmp/a%20log%3F.txt']],
    [1, []],
    // This dialog gets lost until `closeLost` is called.
    [1, []],
    [0, ['file:///tmp/log.txt']],
  ];
  let closeLost = () => {};
  const choose = (_: string, title: string, options: Map<string, Variant>): [string, string] => {
    // The token is part of the path on which the caller awaits the response. It is left out of
    // `asked`, which is compared with fixed values.
    const { handle_token, ...rest } = Object.fromEntries(options);
    asked.push([title, ...Object.values(rest).map(({ value }) => value)]);
    const path = `/org/freedesktop/portal/desktop/request/${sender}/${handle_token.value}`;
    const [code, uris] = answers.shift() ?? [2, []];
    const response = { path, interface: 'org.freedesktop.portal.Request', member: 'Response' };
    const respond = () =>
      desktop.signal(response, 'ua{sv}', code, [['uris', new Variant('as', uris)]]);
    // Send the signal before the answer to the call, because real desktops may do that, too.
    if (asked.length === 3) closeLost = respond;
    else respond();
    return ['o', path];
  };
  desktop.export('/org/freedesktop/portal/desktop', {
    'org.freedesktop.portal.FileChooser': { methods: { SaveFile: choose } },
  });
  await desktop.claimName('org.freedesktop.portal.Desktop');
  const question = { title: 'Save', defaultPath: '/home/é/log.txt' };
  const both = await Promise.all([showSaveDialog(question), showSaveDialog(question)]);
  // The second call of the double click gets null without a dialog of its own. The first gets a
  // decoded path: "%20" is a space and "%3F" a question mark.
  expect(both).toEqual(['/tmp/a log?.txt', null]);
  expect(await showSaveDialog(question)).toBeNull();
  // The folder is passed as bytes with a zero at the end, apart from the file name.
  const expected = ['Save', 'log.txt', new Uint8Array(Buffer.from('/home/é\0'))];
  // Three calls have led to two dialogs, which shows that the double click opened just one.
  expect(asked).toEqual([expected, expected]);

  const lost = showSaveDialog(question);
  await expect.poll(() => asked.length).toBe(3);
  // Sets the clock 2000 ms ahead, so that the next call does not count as the second half of a
  // double click.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 2000);
  expect(await showSaveDialog(question)).toBe('/tmp/log.txt');
  clock.mockRestore();
  // The late response must still settle the first call, even though a newer dialog has already
  // been answered.
  closeLost();
  expect(await lost).toBeNull();
});
