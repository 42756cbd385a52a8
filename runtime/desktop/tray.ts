/** An icon in the desktop's tray, with a menu that the desktop draws. */

import type { MenuItem } from '../window/menu';
import { Bus } from './dbus/bus';
import { Variant } from './dbus/values';
import { TrayMenu } from './tray_menu';

const WATCHER = {
  destination: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
};
const ITEM_PATH = '/StatusNotifierItem';
const ITEM = 'org.kde.StatusNotifierItem';
const MENU_PATH = '/MenuBar';
const NAME_CHANGED = { interface: 'org.freedesktop.DBus', member: 'NameOwnerChanged' };

export type TrayOptions = {
  id: string;
  title: string;
  /** A PNG file. */
  icon: string;
  items: MenuItem[];
  onClick: () => void;
};

export type Tray = {
  /**
   * Returns true if the icon is shown. Otherwise don't hide the window, because the user could not get it
   * back.
   */
  isShown(): boolean;
  setItems(items: MenuItem[]): void;
  destroy(): void;
};

/**
 * Creates a tray icon. It appears as soon as the desktop has a tray. Resolves to null if the desktop cannot
 * be reached.
 */
export async function createTray(options: TrayOptions): Promise<Tray | null> {
  // Use a separate connection, because the desktop removes the icon when its connection closes.
  const bus = await Bus.open('session').catch(() => undefined);
  if (!bus) return null;
  try {
    return await offerIcon(bus, options);
  } catch (error) {
    console.error('The tray icon could not be shown:', error);
    bus.close();
    return null;
  }
}

async function hasTray(bus: Bus): Promise<boolean> {
  if (!(await bus.hasOwner(WATCHER.destination))) return false;
  const properties = { ...WATCHER, interface: 'org.freedesktop.DBus.Properties' };
  const [isShown] = await bus.call(
    properties,
    'Get',
    'ss',
    WATCHER.interface,
    'IsStatusNotifierHostRegistered',
  );
  return (isShown as Variant).value === true;
}

async function offerIcon(
  bus: Bus,
  { id, title, icon, items, onClick }: TrayOptions,
): Promise<Tray> {
  const pictures = [await readPicture(icon)];
  const menu = new TrayMenu(bus, MENU_PATH, items);
  const click = (): [string] => {
    onClick();
    return [''];
  };
  bus.export(ITEM_PATH, {
    [ITEM]: {
      methods: { Activate: click, SecondaryActivate: click, Scroll: () => [''] },
      properties: {
        Category: () => new Variant('s', 'Communications'),
        Id: () => new Variant('s', id),
        Title: () => new Variant('s', title),
        Status: () => new Variant('s', 'Active'),
        WindowId: () => new Variant('i', 0),
        IconName: () => new Variant('s', ''),
        IconPixmap: () => new Variant('a(iiay)', pictures),
        ToolTip: () => new Variant('(sa(iiay)ss)', ['', [], title, '']),
        ItemIsMenu: () => new Variant('b', false),
        Menu: () => new Variant('o', MENU_PATH),
      },
    },
  });
  let isShown = false;
  // Adds the icon to the tray. Runs again whenever the desktop's panel starts, which may be later than the
  // application.
  const register = async () => {
    isShown = false;
    if (!(await hasTray(bus))) return;
    await bus.call(WATCHER, 'RegisterStatusNotifierItem', 's', bus.name);
    isShown = true;
  };
  const registerAgain = () => {
    register().catch(error => console.error('The tray icon could not be shown:', error));
  };
  await bus.listen(NAME_CHANGED, (name: string) => {
    if (name === WATCHER.destination) registerAgain();
  });
  for (const member of ['StatusNotifierHostRegistered', 'StatusNotifierHostUnregistered']) {
    await bus.listen({ interface: WATCHER.interface, member }, registerAgain);
  }
  await register();
  return {
    isShown: () => isShown && bus.isOpen,
    setItems: next => menu.setItems(next),
    destroy: () => bus.close(),
  };
}

/** Returns width, height and pixels. The opacity of each pixel comes before its colours. */
async function readPicture(file: string): Promise<[number, number, Uint8Array]> {
  const { default: sharp } = await import('sharp');
  const { data, info } = await sharp(file)
    .ensureAlpha()
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true });
  for (let at = 0; at < data.length; at += 4) {
    const [red, green, blue, opacity] = data.subarray(at, at + 4);
    data.set([opacity, red, green, blue], at);
  }
  return [info.width, info.height, data];
}
