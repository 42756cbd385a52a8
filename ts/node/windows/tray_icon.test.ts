/*
 * Checks that a tray icon counts as not shown when the desktop never answers, using faked timers
 * to skip the wait.
 */
import { expect, test, vi } from 'vitest';
import { startTray } from '../../../tests/tray';
import { createTrayIcon, destroyTrayIcon, isTrayIconShown } from './tray_icon';

test('treats a tray that does not answer as missing, so that the window can close', async () => {
  const tray = await startTray();
  tray.stopAnswering();
  // Must precede createTrayIcon, which starts its timeout at once.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  createTrayIcon({ getMainWindow: () => undefined, quit: () => {} });
  const isShown = isTrayIconShown();
  vi.runAllTimers();
  expect(await isShown).toBe(false);
  vi.useRealTimers();
  destroyTrayIcon();
  await tray.stop();
});
