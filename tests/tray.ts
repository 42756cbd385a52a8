/** Simulates the tray of a desktop for one application. */
import type { Socket } from 'node:net';
import { Bus } from '../runtime/desktop/dbus/bus';
import { Variant } from '../runtime/desktop/dbus/values';
import { startTestBus } from '../runtime/testing/bus';

type MenuLayout = [id: number, properties: unknown, items: Variant<MenuItem>[]];
type MenuItem = [id: number, properties: Map<string, Variant>];

const WATCHER = 'org.kde.StatusNotifierWatcher';

/** Starts the simulated tray. Only an application that starts later can see it. */
export async function startTray() {
  const stopBus = await startTestBus();
  const desktop = await Bus.open('session');
  let destination = '';
  // biome-ignore lint/correctness/noComponentHookFactories: a method of the desktop's bus, by its name
  const RegisterStatusNotifierItem = (name: string): [string] => {
    destination = name;
    return [''];
  };
  desktop.export('/StatusNotifierWatcher', {
    [WATCHER]: {
      methods: { RegisterStatusNotifierItem },
      properties: { IsStatusNotifierHostRegistered: () => new Variant('b', true) },
    },
  });
  await desktop.claimName(WATCHER);
  return {
    /** Returns the labels of the tray icon's menu, or an empty list if there is no icon. */
    async readMenu(): Promise<unknown[]> {
      if (!destination) return [];
      const menu = { destination, path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
      const [, layout] = await desktop.call(menu, 'GetLayout', 'iias', 0, -1, []);
      const [, , items] = layout as MenuLayout;
      return items.map(({ value: [, properties] }) => properties.get('label')?.value);
    },
    async click(): Promise<void> {
      const icon = {
        destination,
        path: '/StatusNotifierItem',
        interface: 'org.kde.StatusNotifierItem',
      };
      await desktop.call(icon, 'Activate', 'ii', 0, 0);
    },
    /** Keeps the connection to D-Bus open without answering, like a desktop panel that hangs. */
    stopAnswering(): void {
      (desktop as unknown as { socket: Socket }).socket.pause();
    },
    async stop(): Promise<void> {
      desktop.close();
      await stopBus();
    },
  };
}
