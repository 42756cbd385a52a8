/** The settings whose change a screen must notice. They are kept, and changed, in `Storage`. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { ZOOM_FACTOR } from '../../util/constants';

/** With the values they have until they are chosen. */
const TRACKED = {
  [SettingsKey.settingsLinkPreview]: false,
  [SettingsKey.hasBlindedMsgRequestsEnabled]: false,
  [SettingsKey.hasFollowSystemThemeEnabled]: false,
  [SettingsKey.hasShiftSendEnabled]: false,
  [SettingsKey.hideRecoveryPassword]: false,
  [SettingsKey.showOnboardingAccountJustCreated]: true,
  [SettingsKey.audioAutoplay]: false,
  [SettingsKey.showRecoveryPhrasePrompt]: false,
  [SettingsKey.dismissedRecoveryPhrasePrompt]: false,
  [SettingsKey.hideMessageRequests]: false,
  [SettingsKey.hasGiphyIntegrationEnabled]: false,
  [SettingsKey.isFirstMergeMissing]: false,
};

/**
 * Derived from the table, so a new entry there extends this type, the initial state, the reading
 * from `Storage` and what the reducers accept.
 */
export type TrackedSetting = keyof typeof TRACKED;

interface SettingsState {
  /**
   * Partial, because `deleteSettingsBoolValue` removes entries.
   */
  settingsBools: Partial<Record<TrackedSetting, boolean>>;
  /** In percent. */
  zoom: number;
}

/**
 * Spreading copies the table, so that `TRACKED` itself never becomes part of the state.
 */
export const getSettingsInitialState = (): SettingsState => ({
  settingsBools: { ...TRACKED },
  zoom: ZOOM_FACTOR.DEFAULT,
});

/**
 * Builds a complete state: a setting without a stored boolean gets its value from `TRACKED`, and a
 * zoom that is missing or 0 becomes the default.
 */
export function readStoredSettings(): SettingsState {
  const settings = Object.entries(TRACKED).map(([id, usual]) => [id, Storage.getBoolOr(id, usual)]);
  return {
    settingsBools: Object.fromEntries(settings),
    zoom: Storage.get<number>(ZOOM_FACTOR.SETTING) || ZOOM_FACTOR.DEFAULT,
  };
}

export const settingsSlice = createSlice({
  name: 'settings',
  initialState: getSettingsInitialState(),
  reducers: {
    // Takes any string as id, so callers need not know which settings are tracked. Others leave
    // the state unchanged.
    updateSetting(
      state,
      { payload: { id, value } }: PayloadAction<{ id: string; value: boolean | number }>,
    ) {
      // The value's type decides the target: a boolean can only change a tracked switch, and a
      // number only the zoom. A number for a switch is ignored.
      if (typeof value === 'boolean') {
        if (isTracked(id)) state.settingsBools[id] = value;
      } else if (id === ZOOM_FACTOR.SETTING) state.zoom = value;
    },
    deleteSettingsBoolValue(state, { payload: id }: PayloadAction<string>) {
      // The entry becomes undefined and does not return to its value in `TRACKED`.
      if (isTracked(id)) delete state.settingsBools[id];
    },
  },
});

export const { updateSetting, deleteSettingsBoolValue } = settingsSlice.actions;

function isTracked(id: string): id is TrackedSetting {
  // Checks own keys only. With `in`, an inherited name such as "toString" would pass as a setting.
  return Object.hasOwn(TRACKED, id);
}
