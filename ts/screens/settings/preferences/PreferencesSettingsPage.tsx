/*
 * Builds the preferences page from two toggles and a pair of radio buttons, each tied to a
 * settings key. They save in different ways: automatic updates go through functions on window, the
 * tray setting is saved together with the main process, and the Enter setting goes straight to
 * Storage. The page holds no state of its own.
 */
import { saveWithMain } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { fetchLatestReleaseFromFileServerIfEnabled } from '../../../network/fetch_latest_release';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { useSetting } from '../../common/hooks/use_setting';
import { SettingsRadioBasic, SettingsToggle } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';

/**
 * The toggle functions can live outside the component because they read the current value
 * themselves and need nothing from the render.
 */
export function PreferencesSettingsPage(state: UserSettingsPageState) {
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'updates' }}>
        <SettingsToggle
          baseDataTestId="auto-update"
          text={{ token: 'permissionsAutoUpdate' }}
          subText={{ token: 'permissionsAutoUpdateDescription' }}
          settingKey={SettingsKey.settingsAutoUpdate}
          toggle={toggleAutoUpdate}
        />
      </SettingsSection>
      <SettingsSection title={{ token: 'tray' }}>
        <SettingsToggle
          baseDataTestId="keep-in-tray"
          text={{ token: 'permissionsKeepInSystemTray' }}
          subText={{ token: 'permissionsKeepInSystemTrayDescription' }}
          settingKey={SettingsKey.settingsStartInTray}
          toggle={toggleStartInTray}
        />
      </SettingsSection>
      <SendWithShiftEnter />
    </SettingsPage>
  );
}

/**
 * Waits until the setting is saved before fetching, so the fetch already finds updates turned on.
 * If saving fails, nothing is fetched; turning updates off doesn't fetch either.
 */
async function toggleAutoUpdate(): Promise<void> {
  const isOn = !window.getAutoUpdateEnabled();
  await window.setAutoUpdateEnabled(isOn);
  if (isOn) await fetchLatestReleaseFromFileServerIfEnabled();
}

/**
 * Turns starting in the tray on or off. Inverts the main process's copy of the setting, because only that
 * copy has an effect.
 */
async function toggleStartInTray(): Promise<void> {
  // The await must come before the negation: a promise is truthy, so negating it would give false
  // each time.
  const newValue = !(await window.getStartInTray());
  await saveWithMain(SettingsKey.settingsStartInTray, newValue, window.setStartInTray);
  // Reached only after the save has succeeded, and shown only when the setting was turned off.
  if (!newValue) ToastUtils.pushRestartNeeded();
}

/**
 * Only needsShift is stored. The value names the row and forms its test id, so renaming it doesn't
 * affect saved settings.
 */
const ENTER_OPTIONS = [
  {
    value: 'enterForSend',
    needsShift: false,
    text: 'conversationsSendWithEnterKey',
    subText: 'conversationsEnterSends',
  },
  {
    value: 'enterForNewLine',
    needsShift: true,
    text: 'conversationsSendWithShiftEnter',
    subText: 'conversationsEnterNewLine',
  },
] as const;

/**
 * Both rows compare themselves with the same stored boolean, so they can't both be selected. If
 * true is stored, "enterForNewLine" is the selected one. Clicking a row stores its own needsShift
 * rather than inverting the setting, so clicking the selected row again changes nothing.
 */
function SendWithShiftEnter() {
  const isShiftNeeded = useSetting(SettingsKey.hasShiftSendEnabled);
  return (
    <SettingsSection
      title={{ token: 'conversationsEnter' }}
      description={{ token: 'conversationsEnterDescription' }}
    >
      {ENTER_OPTIONS.map(({ value, needsShift, text, subText }) => (
        <SettingsRadioBasic
          key={value}
          baseDataTestId={`send-with-${value}`}
          text={{ token: text }}
          subText={{ token: subText }}
          value={value}
          isSelected={needsShift === isShiftNeeded}
          onClick={() => Storage.put(SettingsKey.hasShiftSendEnabled, needsShift)}
        />
      ))}
    </SettingsSection>
  );
}
