/*
 * Lays out the appearance page as a stack of sections whose controls read and save their own
 * settings, so the page itself holds no state. Themes and colours come first, then sample messages
 * that show their effect, then dark mode and zoom. The menu bar section is left out where the
 * platform can't hide the menu bar. The page passes its state on to the frame around the sections
 * without reading it.
 */
import { toggleMenuBar } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { isHideMenuBarSupported } from '../../../shared/platform_support';
import { PanelLabelWithDescription } from '../../../ui/panel_rows/PanelButton';
import { ensureThemeConsistency } from '../../../ui/themes/switch_theme';
import { useSetting } from '../../common/hooks/use_setting';
import { SettingsToggle, SettingsToggleBasic } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';
import styles from './appearance.module.css';
import { PrimaryColorSwitcher } from './PrimaryColorSwitcher';
import { Themes } from './Themes';
import { ZoomFactorPicker } from './ZoomFactorPicker';

export function AppearanceSettingsPage(state: UserSettingsPageState) {
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'appearanceThemes' }}>
        <Themes />
      </SettingsSection>
      <SettingsSection title={{ token: 'appearancePrimaryColor' }}>
        <PrimaryColorSwitcher />
      </SettingsSection>
      <PanelLabelWithDescription title={{ token: 'themePreview' }} />
      <ChatBubblePreview />
      <SettingsSection title={{ token: 'darkMode' }}>
        <AutoDarkMode />
      </SettingsSection>
      <SettingsSection title={{ token: 'display' }}>
        <ZoomFactorPicker />
      </SettingsSection>
      {isHideMenuBarSupported() && (
        <SettingsSection title={{ token: 'menuBar' }}>
          <SettingsToggle
            baseDataTestId="hide-menu-bar"
            text={{ token: 'appearanceHideMenuBar' }}
            subText={{ token: 'hideMenuBarDescription' }}
            settingKey={SettingsKey.settingsMenuBar}
            isOnByDefault
            toggle={toggleMenuBar}
          />
        </SettingsSection>
      )}
    </SettingsPage>
  );
}

/**
 * Uses the basic toggle with its own click handler, because turning this setting on needs a second
 * step after the save.
 */
function AutoDarkMode() {
  const isOn = useSetting(SettingsKey.hasFollowSystemThemeEnabled);
  return (
    <SettingsToggleBasic
      baseDataTestId="auto-dark-mode"
      text={{ token: 'appearanceAutoDarkMode' }}
      subText={{ token: 'followSystemSettings' }}
      active={isOn}
      onClick={async () => {
        // The new value is the opposite of what the row showed when it was rendered. If the save
        // fails, the theme step below doesn't run.
        await Storage.put(SettingsKey.hasFollowSystemThemeEnabled, !isOn);
        // Runs only when the setting was just turned on: with isOn false, true is stored and then
        // the theme is adjusted. Turning it off leaves the current theme in place.
        if (!isOn) await ensureThemeConsistency();
      }}
    />
  );
}

/** Sample messages in the colours of the current theme. */
function ChatBubblePreview() {
  return (
    <div className={styles.preview}>
      <div className={styles.incoming}>
        <div className={styles.quote}>
          <b>You</b>
          <span dir="auto">What are you doing this week?</span>
        </div>
        <div dir="auto">Going to the beach, what about you?</div>
      </div>
      <div className={styles.outgoing} dir="auto">
        Oh cool, I'll see you there!
      </div>
    </div>
  );
}
