/** Simulates a desktop that shows notifications, and clicks on them. */
import { Bus } from '../runtime/desktop/dbus/bus';
import { startTestBus } from '../runtime/testing/bus';

const SERVICE = {
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** Starts the simulated desktop. Only applications that start later can see it. */
export async function startNotifications() {
  const stopBus = await startTestBus();
  const desktop = await Bus.open('session');
  const titles: unknown[] = [];
  const shown = new Map<unknown, unknown>();
  desktop.export(SERVICE.path, {
    [SERVICE.interface]: {
      methods: {
        GetCapabilities: () => ['as', ['body']],
        Notify(...[, , , title, text]: unknown[]) {
          const id = titles.push(title);
          shown.set(id, text);
          return ['u', id];
        },
        CloseNotification(id) {
          shown.delete(id);
          return [''];
        },
      },
    },
  });
  await desktop.claimName(SERVICE.interface);
  return {
    /** The titles of all notifications so far, also of closed ones. */
    titles,
    /** Returns the texts of the notifications that are still shown. */
    readShown: () => [...shown.values()].join(),
    clickLast: () =>
      desktop.signal({ ...SERVICE, member: 'ActionInvoked' }, 'us', titles.length, 'default'),
    async stop(): Promise<void> {
      desktop.close();
      await stopBus();
    },
  };
}
