/** The settings whose change a screen must notice. They are kept, and changed, in `Storage`. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';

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

export type TrackedSetting = keyof typeof TRACKED;

interface SettingsState {
  settingsBools: Partial<Record<TrackedSetting, boolean>>;
}

export const getSettingsInitialState = (): SettingsState => ({ settingsBools: { ...TRACKED } });

export function readStoredSettings(): SettingsState {
  const settings = Object.entries(TRACKED).map(([id, usual]) => [id, Storage.getBoolOr(id, usual)]);
  return { settingsBools: Object.fromEntries(settings) };
}

export const settingsSlice = createSlice({
  name: 'settings',
  initialState: getSettingsInitialState(),
  reducers: {
    updateSettingsBoolValue(state, { payload }: PayloadAction<{ id: string; value: boolean }>) {
      if (isTracked(payload.id)) state.settingsBools[payload.id] = payload.value;
    },
    deleteSettingsBoolValue(state, { payload: id }: PayloadAction<string>) {
      if (isTracked(id)) delete state.settingsBools[id];
    },
  },
});

export const { updateSettingsBoolValue, deleteSettingsBoolValue } = settingsSlice.actions;

function isTracked(id: string): id is TrackedSetting {
  return Object.hasOwn(TRACKED, id);
}
