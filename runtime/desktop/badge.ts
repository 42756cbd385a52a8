import { getSessionBus } from './dbus/bus';
import { Variant } from './dbus/values';

const UPDATE = {
  path: '/com/canonical/unity/launcherentry',
  interface: 'com.canonical.Unity.LauncherEntry',
  member: 'Update',
};

/**
 * Shows a number on the application's icon, if the desktop supports it. `launcher` is the name of its desktop
 * file, such as "notes.desktop".
 */
export async function setBadgeCount(count: number, launcher: string): Promise<void> {
  const bus = await getSessionBus().catch(() => undefined);
  const properties = {
    count: new Variant('x', BigInt(count)),
    'count-visible': new Variant('b', count > 0),
  };
  bus?.signal(UPDATE, 'sa{sv}', `application://${launcher}`, Object.entries(properties));
}
