/** Simulates a desktop on which the user can choose light or dark colours for all applications. */
import { Bus } from '../runtime/desktop/dbus/bus';
import { Variant } from '../runtime/desktop/dbus/values';
import { startTestBus } from '../runtime/testing/bus';

const SETTINGS = {
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.Settings',
};
const DARK = 1;
const LIGHT = 2;

/**
 * Starts the simulated desktop, with light colours at first. Only applications that start later can see it.
 */
export async function startColourfulDesktop() {
  const stopBus = await startTestBus();
  const desktop = await Bus.open('session');
  let scheme = new Variant('u', LIGHT);
  const read = () => ['v', new Variant('v', scheme)] as [string, Variant];
  desktop.export(SETTINGS.path, { [SETTINGS.interface]: { methods: { Read: read } } });
  await desktop.claimName('org.freedesktop.portal.Desktop');
  return {
    setDark(isDark: boolean): void {
      scheme = new Variant('u', isDark ? DARK : LIGHT);
      const change = { ...SETTINGS, member: 'SettingChanged' };
      desktop.signal(change, 'ssv', 'org.freedesktop.appearance', 'color-scheme', scheme);
    },
    async stop(): Promise<void> {
      desktop.close();
      await stopBus();
    },
  };
}
