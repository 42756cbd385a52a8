import { isMenuBarHidden, toggleMenuBar } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { isHideMenuBarSupported } from '../../../shared/platform_support';
import { useHasFollowSystemThemeEnabled } from '../../../store/settings/selectors';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../ui/panel_rows/PanelButton';
import { ensureThemeConsistency } from '../../../ui/themes/switch_theme';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { SettingsToggleBasic } from '../rows';
import { SettingsPage } from '../SettingsPage';
import { ChatBubblePreview } from './ChatBubblePreview';
import { PrimaryColorSwitcher } from './PrimaryColorSwitcher';
import { Themes } from './Themes';
import { ZoomFactorPicker } from './ZoomFactorPicker';

export function AppearanceSettingsPage(state: UserSettingsPageState) {
  return (
    <SettingsPage state={state}>
      <PanelLabelWithDescription title={{ token: 'appearanceThemes' }} />
      <PanelButtonGroup>
        <Themes />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'appearancePrimaryColor' }} />
      <PanelButtonGroup>
        <PrimaryColorSwitcher />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'themePreview' }} />
      <ChatBubblePreview />
      <PanelLabelWithDescription title={{ token: 'darkMode' }} />
      <PanelButtonGroup>
        <AutoDarkMode />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'display' }} />
      <PanelButtonGroup>
        <ZoomFactorPicker />
      </PanelButtonGroup>
      {isHideMenuBarSupported() && (
        <>
          <PanelLabelWithDescription title={{ token: 'menuBar' }} />
          <PanelButtonGroup>
            <HideMenuBar />
          </PanelButtonGroup>
        </>
      )}
    </SettingsPage>
  );
}

function AutoDarkMode() {
  const isOn = useHasFollowSystemThemeEnabled();
  return (
    <SettingsToggleBasic
      baseDataTestId="auto-dark-mode"
      text={{ token: 'appearanceAutoDarkMode' }}
      subText={{ token: 'followSystemSettings' }}
      active={isOn}
      onClick={async () => {
        await Storage.put(SettingsKey.hasFollowSystemThemeEnabled, !isOn);
        if (!isOn) await ensureThemeConsistency();
      }}
    />
  );
}

function HideMenuBar() {
  const forceUpdate = useForceUpdate();
  return (
    <SettingsToggleBasic
      baseDataTestId="hide-menu-bar"
      text={{ token: 'appearanceHideMenuBar' }}
      subText={{ token: 'hideMenuBarDescription' }}
      active={isMenuBarHidden()}
      onClick={async () => {
        const saving = toggleMenuBar();
        forceUpdate();
        await saving;
      }}
    />
  );
}
