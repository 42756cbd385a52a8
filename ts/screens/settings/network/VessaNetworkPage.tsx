/*
 * Puts the two sections of the network page together and keeps their data up to date. One effect
 * requests a refresh on opening and when the online state changes, and a second one schedules
 * retries for as long as the data is stale. The retry chain is driven by `isBusy`: each request
 * that ends without fresh data runs the second effect again, with a longer pause. The sections
 * read the results from the store, not from props.
 */
import { useEffect, useRef } from 'react';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { networkDataActions, useDataIsStale } from '../../../store/network/network_data';
import { useLastRefreshedTimestamp } from '../../../store/network/network_page';
import { getIsOnline } from '../../../store/network/onion_paths';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { Localizer } from '../../../ui/text/Localizer';
import { DURATION } from '../../../util/constants';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { SettingsPage } from '../SettingsPage';
import { formatTimeRefreshed, useIsBusy } from './figures';
import { NetworkSection } from './NetworkSection';
import styles from './network.module.css';
import { StakeSection } from './StakeSection';

/** The pause before the first retry. It doubles with each one. */
const RETRY_PAUSE = 5 * DURATION.SECONDS;

/**
 * Shows how many nodes store our messages, the price of the network's token, and how much of it is staked.
 */
export function VessaNetworkPage(state: UserSettingsPageState) {
  const isStale = useDataIsStale();
  const isBusy = useIsBusy();
  const lastRefreshed = useLastRefreshedTimestamp();
  const isOnline = useAppSelector(getIsOnline);
  // A ref, so that doubling the pause neither renders the page nor restarts the timer effect.
  const retryPause = useRef(RETRY_PAUSE);
  const dispatch = useAppDispatch();
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the network is back, ask again at once
  useEffect(() => {
    // Runs on mount and at each change of `isOnline`. This is the one place that puts the pause
    // back to 5 seconds, and it stands before the retry effect so that the first timer reads the
    // reset value.
    retryPause.current = RETRY_PAUSE;
    void dispatch(networkDataActions.refreshInfoFromVessServer());
  }, [dispatch, isOnline]);
  // Repeats failed requests, and those that have returned outdated figures.
  useEffect(() => {
    // Nothing is scheduled during a request. When `isBusy` turns false and the data is still
    // stale, the effect runs again and sets the next timer.
    if (!isStale || isBusy) return;
    const ask = () => {
      // Doubled before the request starts, so the effect run that follows it reads the new value:
      // the pauses are 5, 10, 20 and 40 seconds, with no upper limit.
      retryPause.current *= 2;
      void dispatch(networkDataActions.fetchInfoFromVessServer());
    };
    const timer = setTimeout(ask, retryPause.current);
    // Drops the pending retry if the page closes, fresh data arrives or another request makes the
    // page busy.
    return () => clearTimeout(timer);
  }, [dispatch, isStale, isBusy]);
  // The age is left out while `lastRefreshed` is 0, since the time since 1970 would be capped and
  // shown as four weeks.
  return (
    <SettingsPage state={state} extraRightButton={<ReloadButton loading={isBusy} />}>
      <div className={styles.page}>
        <NetworkSection />
        <StakeSection />
        {!isStale && !isBusy && lastRefreshed !== 0 && <LastRefreshedText />}
      </div>
    </SettingsPage>
  );
}

/**
 * Sends the same action as opening the page does, but leaves the retry pause as it is. The button
 * is disabled while a request or a fake refresh is running.
 */
function ReloadButton({ loading }: { loading: boolean }) {
  const dispatch = useAppDispatch();
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.REFRESH_CW}
      iconSize="medium"
      iconColor="var(--text-primary-color)"
      focusVisibleEffect={focusVisibleOutline}
      ariaLabel="Refresh"
      dataTestId="refresh-button"
      disabled={loading}
      onClick={() => void dispatch(networkDataActions.refreshInfoFromVessServer())}
    />
  );
}

/**
 * The interval exists just to render again each second, because the age is computed from the clock
 * during the render.
 */
function LastRefreshedText() {
  const forceUpdate = useForceUpdate();
  const timeRefreshed = Date.now() - useLastRefreshedTimestamp();
  useEffect(() => {
    const timer = setInterval(forceUpdate, DURATION.SECONDS);
    return () => clearInterval(timer);
  }, [forceUpdate]);
  return (
    <span className={styles.refreshed} data-testid="last-updated-timestamp">
      <Localizer token="updated" relative_time={formatTimeRefreshed({ timeRefreshed })} />
    </span>
  );
}
