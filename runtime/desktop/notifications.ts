/** Notifications of pages, shown by the desktop. */

import type { PageNotification } from '../channel/own_contract';
import { type Bus, getSessionBus } from './dbus/bus';
import { Variant } from './dbus/values';

const SERVICE = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};
/** The name of the action for a click on the notification itself. */
const CLICK = 'default';

type Shown = { onClick: () => void; onClosed: () => void };

export class Notifications {
  private readonly shown = new Map<number, Shown>();
  private service: Promise<{ bus: Bus; hasMarkup: boolean }> | undefined;

  constructor(private readonly appName: string) {}

  /**
   * Shows a notification and resolves to a function that closes it. Does nothing without a notification
   * service.
   */
  async show(notification: PageNotification, shown: Shown): Promise<() => void> {
    try {
      const { title, body, image } = notification;
      const { bus, hasMarkup } = await this.findService();
      const hints = new Map<string, Variant>([
        ['suppress-sound', new Variant('b', true)],
        ['desktop-entry', new Variant('s', this.appName)],
      ]);
      if (image) hints.set('image-data', describeImage(image));
      const [id] = (await bus.call(
        SERVICE,
        'Notify',
        'susssasa{sv}i',
        this.appName,
        0,
        '',
        title,
        hasMarkup ? escapeMarkup(body) : body,
        [CLICK, ''],
        hints,
        -1,
      )) as [number];
      this.shown.set(id, shown);
      return () => {
        if (this.shown.has(id)) bus.call(SERVICE, 'CloseNotification', 'u', id).catch(() => {});
      };
    } catch {
      shown.onClosed();
      return () => {};
    }
  }

  /** Returns the notification service. Connects again if the connection has failed or was lost. */
  private findService() {
    const connect = () => this.connect();
    this.service =
      this.service?.then(known => (known.bus.isOpen ? known : connect()), connect) ?? connect();
    return this.service;
  }

  private async connect() {
    const bus = await getSessionBus();
    const [capabilities] = (await bus.call(SERVICE, 'GetCapabilities')) as [string[]];
    const filter = { path: SERVICE.path, interface: SERVICE.interface };
    await bus.listen({ ...filter, member: 'ActionInvoked' }, (id: number, action: string) => {
      if (action === CLICK) this.shown.get(id)?.onClick();
    });
    await bus.listen({ ...filter, member: 'NotificationClosed' }, (id: number) => {
      this.shown.get(id)?.onClosed();
      this.shown.delete(id);
    });
    return { bus, hasMarkup: capabilities.includes('body-markup') };
  }
}

function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

/** Converts a picture for the desktop. It has four channels of eight bits: red, green, blue and opacity. */
function describeImage({ width, height, pixels }: NonNullable<PageNotification['image']>): Variant {
  return new Variant('(iiibiiay)', [width, height, width * 4, true, 8, 4, pixels]);
}
