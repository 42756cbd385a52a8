/*
 * Tests the reading and watching of the desktop's colour scheme on a test bus, where the test
 * itself plays the desktop's settings portal. It first asks while nobody answers, then exports the
 * portal's object and claims its name, and at last sends signals of changes.
 */
import { expect, test } from 'vitest';
import { Bus } from '../../../runtime/desktop/dbus/bus';
import { Variant } from '../../../runtime/desktop/dbus/values';
import { startTestBus } from '../../../runtime/testing/bus';
import { prefersDarkColors, watchNativeTheme } from './native_theme';

test("follows the desktop's colours, and uses light ones if the desktop does not answer", async () => {
  const stopBus = await startTestBus();
  const desktop = await Bus.open('session');
  expect(await prefersDarkColors()).toBe(false);

  const settings = {
    path: '/org/freedesktop/portal/desktop',
    interface: 'org.freedesktop.portal.Settings',
  };
  // The value 1 means dark. It sits in two variants, so this also covers the nested form.
  const read = () => ['v', new Variant('v', new Variant('u', 1))] as [string, Variant];
  desktop.export(settings.path, { [settings.interface]: { methods: { Read: read } } });
  await desktop.claimName('org.freedesktop.portal.Desktop');
  expect(await prefersDarkColors()).toBe(true);

  const heard: boolean[] = [];
  await watchNativeTheme(isDark => heard.push(isDark));
  const change = (group: string, key: string, value: number) =>
    desktop.signal(
      { ...settings, member: 'SettingChanged' },
      'ssv',
      group,
      key,
      new Variant('u', value),
    );
  // This value would count as dark too, so the listener must ignore it because of its key. The
  // next two signals give false for 2 and true for 1.
  change('org.freedesktop.appearance', 'contrast', 1);
  change('org.freedesktop.appearance', 'color-scheme', 2);
  change('org.freedesktop.appearance', 'color-scheme', 1);
  // Signals arrive some time after they are sent, hence the polling.
  await expect.poll(() => heard, { timeout: 10_000 }).toEqual([false, true]);
  desktop.close();
  await stopBus();
});
