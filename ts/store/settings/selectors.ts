/*
 * Reads single switches from the settings slice. One factory builds the selector for a setting id,
 * and the hooks pass it to the store and turn the result into a plain boolean.
 */
import { SettingsKey } from '../../data/settings_key';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import type { TrackedSetting } from './slice';

const select = (id: TrackedSetting) => (state: InboxState) => state.settings.settingsBools[id];
/**
 * A deleted setting is undefined in the state and counts as off here, even
 * `showOnboardingAccountJustCreated`, which is on by default.
 */
const useIsOn = (id: TrackedSetting) => Boolean(useAppSelector(select(id)));

/**
 * These two return the state's value unconverted, so callers can also get undefined.
 */
export const getAudioAutoplay = select(SettingsKey.audioAutoplay);
export const getHideMessageRequestBanner = select(SettingsKey.hideMessageRequests);

export const useHasLinkPreviewEnabled = () => useIsOn(SettingsKey.settingsLinkPreview);
export const useHasGiphyIntegrationEnabled = () => useIsOn(SettingsKey.hasGiphyIntegrationEnabled);
export const useWeHaveBlindedMsgRequestsEnabled = () =>
  useIsOn(SettingsKey.hasBlindedMsgRequestsEnabled);
export const useHasFollowSystemThemeEnabled = () =>
  useIsOn(SettingsKey.hasFollowSystemThemeEnabled);
/** Shift+Enter sends, and Enter begins a new line. */
export const useHasEnterSendEnabled = () => useIsOn(SettingsKey.hasShiftSendEnabled);
export const useHideRecoveryPasswordEnabled = () => useIsOn(SettingsKey.hideRecoveryPassword);
export const useIsFirstMergeMissing = () => useIsOn(SettingsKey.isFirstMergeMissing);
export const useShowOnboardingAccountJustCreated = () =>
  useIsOn(SettingsKey.showOnboardingAccountJustCreated);
