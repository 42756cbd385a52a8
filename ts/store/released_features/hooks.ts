/** For screens that change when a feature is released while they are shown. */
import { useEffect } from 'react';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { getAppDispatch, useAppSelector } from '../hooks';
import { updateReleasedFeatures } from './slice';

const FEATURE_RELEASE_CHECK_INTERVAL = DURATION.SECONDS;

export const useReleasedFeaturesRefreshedAt = () =>
  useAppSelector(state => state.releasedFeatures.refreshedAt);

/**
 * Mount this where `useReleasedFeaturesRefreshedAt` is used: the time in the store makes such
 * components render again. The first check comes after one full interval, not on mounting.
 */
export function useCheckReleasedFeatures(): void {
  const dispatch = getAppDispatch();
  useEffect(() => {
    const check = () => dispatch(updateReleasedFeatures({ refreshedAt: NetworkTime.now() }));
    const timer = setInterval(check, FEATURE_RELEASE_CHECK_INTERVAL);
    // Without this, the timer would go on dispatching after the component is unmounted.
    return () => clearInterval(timer);
  }, [dispatch]);
}
