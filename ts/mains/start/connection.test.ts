/*
 * Checks with fake timers, and an empty event target as `window`, that repeated interruptions
 * cannot hold notifications back for ever.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { Notifications } from '../../messaging/notifications/notifications';
import { connect } from './connection';

const SECOND = 1000;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { onLine: true });
  vi.spyOn(AttachmentDownloads, 'start').mockResolvedValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('shows notifications although the connection breaks off every few seconds', () => {
  const enable = vi.spyOn(Notifications, 'enable');
  connect();
  // Each round is 2 seconds offline, which is too long to be ignored, and 4 online. Reconnecting
  // every 6 seconds would never let a 10-second silence end if it started again each time. Here
  // silences end at 10, 24, 36, 48 and 60 seconds.
  for (let seconds = 0; seconds < 60; seconds += 6) {
    window.dispatchEvent(new Event('offline'));
    vi.advanceTimersByTime(2 * SECOND);
    window.dispatchEvent(new Event('online'));
    vi.advanceTimersByTime(4 * SECOND);
  }
  expect(enable.mock.calls.length).toBeGreaterThan(3);
});
