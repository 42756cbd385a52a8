/**
 * State of the banner that asks the user to update, because there are messages that this version can't show.
 */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { tell } from '../../../shared/events';
import { DURATION } from '../../../util/constants';

const UNSUPPORTED_BANNER_REAPPEAR_AFTER_DISMISSAL_MS = DURATION.WEEKS;

/** 'otherDevice' says that another device of ours has a newer version. */
type UnsupportedBannerState = 'hidden' | 'general' | 'otherDevice';

/**
 * Compares recorded times only, without reading the clock, so the result changes only when a
 * trigger or a dismissal is recorded.
 */
export function unsupportedBannerState({
  triggeredAtMs,
  otherDeviceTriggeredAtMs,
  dismissedAtMs,
}: {
  triggeredAtMs: number | null;
  otherDeviceTriggeredAtMs: number | null;
  dismissedAtMs: number | null;
}): UnsupportedBannerState {
  // Without a dismissal, a trigger of any age counts.
  const visibleFrom =
    dismissedAtMs === null
      ? Number.NEGATIVE_INFINITY
      : dismissedAtMs + UNSUPPORTED_BANNER_REAPPEAR_AFTER_DISMISSAL_MS;
  // A trigger within the week after a dismissal never counts, even once that week is over. After a
  // dismissal on day 10, a trigger on day 12 stays hidden on day 20, but one on day 17 shows the
  // banner.
  const counts = (triggeredAt: number | null) => triggeredAt !== null && triggeredAt >= visibleFrom;
  if (!counts(triggeredAtMs)) return 'hidden';
  return counts(otherDeviceTriggeredAtMs) ? 'otherDevice' : 'general';
}

/** Returns which banner to show. Call it again after each `unsupportedBannerChanged` event. */
export function getUnsupportedBannerState(): UnsupportedBannerState {
  return unsupportedBannerState({
    triggeredAtMs: readTime(SettingsKey.unsupportedMessageBannerTriggeredAtMs),
    otherDeviceTriggeredAtMs: readTime(
      SettingsKey.unsupportedMessageBannerOtherDeviceTriggeredAtMs,
    ),
    dismissedAtMs: readTime(SettingsKey.unsupportedMessageBannerDismissedAtMs),
  });
}

export async function recordUnsupportedBannerTrigger(
  trigger: 'newerFormat' | 'otherDevice',
  nowMs: number,
): Promise<void> {
  // Write this time for both triggers: without it the state is 'hidden', whatever the other
  // device's time says.
  await Storage.put(SettingsKey.unsupportedMessageBannerTriggeredAtMs, nowMs);
  if (trigger === 'otherDevice') {
    await Storage.put(SettingsKey.unsupportedMessageBannerOtherDeviceTriggeredAtMs, nowMs);
  }
  // Tell only after the writes, since listeners read the state from the storage.
  tell('unsupportedBannerChanged');
}

export async function dismissUnsupportedBanner(nowMs: number): Promise<void> {
  await Storage.put(SettingsKey.unsupportedMessageBannerDismissedAtMs, nowMs);
  tell('unsupportedBannerChanged');
}

/**
 * Anything but a finite number counts as never recorded. A NaN dismissal would otherwise make each
 * comparison false and hide the banner.
 */
function readTime(key: string): number | null {
  const value = Storage.get(key);
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}
