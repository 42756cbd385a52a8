/*
 * Draws a banner from state that is kept outside React: an event signals a change, and the state
 * is then read again.
 */
import { useSyncExternalStore } from 'react';
import { tr } from '../../localization/locale_tools';
import {
  dismissUnsupportedBanner,
  getUnsupportedBannerState,
} from '../../messaging/receiving/unsupported/banner';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import { NoticeBanner } from '../common/NoticeBanner';

/**
 * Defined outside the component to stay the same function; a new one on each render would make
 * React subscribe again each time.
 */
const subscribe = (onChange: () => void) => listen('unsupportedBannerChanged', onChange);

/** Asks the user to update the application after receiving a message that only a newer version can read. */
export function UnsupportedMessageBanner() {
  const state = useSyncExternalStore(subscribe, getUnsupportedBannerState);
  if (state === 'hidden') return null;
  // Every state except 'hidden' and 'otherDevice' gets the general text.
  const isOtherDevice = state === 'otherDevice';
  return (
    <NoticeBanner
      text={tr(isOtherDevice ? 'messageUnsupportedBannerLinkedDevice' : 'messageUnsupportedBanner')}
      dataTestId="unsupported-message-banner"
      dismissDataTestId="unsupported-message-banner-dismiss"
      onDismiss={() => void dismissUnsupportedBanner(NetworkTime.now())}
    />
  );
}
