/** A desktop that shows notifications, and lets one be clicked. */
import { Bus } from '../runtime/desktop/dbus/bus';
import { startTestBus } from '../runtime/testing/bus';

const SERVICE = {
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** For applications that start after it. */
export async function startNotifications() {
  const stopBus = await startTestBus();
  const desktop = await Bus.open('session');
  const titles: unknown[] = [];
  desktop.export(SERVICE.path, {
    [SERVICE.interface]: {
      methods: {
        GetCapabilities: () => ['as', ['body']],
        Notify: (...[, , , title]: unknown[]) => ['u', titles.push(title)],
        CloseNotification: () => [''],
      },
    },
  });
  await desktop.claimName(SERVICE.interface);
  return {
    /** Of all that were shown. */
    titles,
    clickLast: () =>
      desktop.signal({ ...SERVICE, member: 'ActionInvoked' }, 'us', titles.length, 'default'),
    async stop(): Promise<void> {
      desktop.close();
      await stopBus();
    },
  };
}
