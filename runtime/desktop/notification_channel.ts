/*
 * Connects pages with the desktop's notifications. A page sends a notification under an id of its
 * own, and clicks and closing are reported back to its window with that id. The functions that
 * close notifications are kept per `loadSignal`, so ids have to be unique only within one load of
 * a page, and the abort of that signal closes what is still open.
 */
import type { MainHandlers } from '../channel/handlers';
import type { OwnContract } from '../channel/own_contract';
import type { AppWindow } from '../window/window';
import { Notifications } from './notifications';

type OwnHandlers<Window> = MainHandlers<OwnContract, Window>;

/** Shows the notifications of pages. They close with their page, which could no longer handle clicks. */
export function serveNotifications<Window extends Pick<AppWindow, 'loadSignal' | 'notifyOwn'>>(
  handlers: OwnHandlers<Window>,
  appName: string,
): void {
  const notifications = new Notifications(appName);
  const closers = new WeakMap<AbortSignal, Map<number, Promise<() => void>>>();

  const close = async (closer: Promise<() => void> | undefined) => (await closer)?.();

  handlers.listen('runtime:notify', (window, id, notification) => {
    const { loadSignal } = window;
    const shown = closers.get(loadSignal) ?? new Map<number, Promise<() => void>>();
    if (!closers.has(loadSignal)) {
      closers.set(loadSignal, shown);
      loadSignal.addEventListener('abort', () => shown.forEach(close));
    }
    const closer = notifications.show(notification, {
      onClick: () => window.notifyOwn('runtime:notification-clicked', id),
      onClosed: () => {
        shown.delete(id);
        window.notifyOwn('runtime:notification-closed', id);
      },
    });
    // Keeps the promise, so that a request to close waits for a notification that is still being
    // shown.
    shown.set(id, closer);
  });
  handlers.listen('runtime:close-notification', (window, id) => {
    void close(closers.get(window.loadSignal)?.get(id));
  });
}
