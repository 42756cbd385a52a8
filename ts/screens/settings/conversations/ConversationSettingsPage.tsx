import { isSpellCheckEnabled, toggleSpellCheck } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { userSettingsModal } from '../../../store/dialogs/slice';
import { getAppDispatch } from '../../../store/hooks';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../ui/panel_rows/PanelButton';
import { log } from '../../../util/logger';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { SettingsChevronBasic, SettingsToggleBasic, StoredToggle } from '../rows';
import { SettingsPage } from '../SettingsPage';

export function ConversationSettingsPage(state: UserSettingsPageState) {
  const dispatch = getAppDispatch();
  return (
    <SettingsPage state={state}>
      <PanelLabelWithDescription title={{ token: 'conversationsMessageTrimming' }} />
      <PanelButtonGroup>
        <CommunityTrimming />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'spellChecker' }} />
      <PanelButtonGroup>
        <SpellCheck />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'conversationsAudioMessages' }} />
      <PanelButtonGroup>
        <StoredToggle
          settingKey={SettingsKey.audioAutoplay}
          baseDataTestId="audio-message-autoplay"
          text={{ token: 'conversationsAutoplayAudioMessage' }}
          subText={{ token: 'conversationsAutoplayAudioMessageDescription' }}
        />
      </PanelButtonGroup>
      <PanelLabelWithDescription title={{ token: 'conversationsBlockedContacts' }} />
      <PanelButtonGroup>
        <SettingsChevronBasic
          baseDataTestId="blocked-contacts"
          text={{ token: 'conversationsBlockedContacts' }}
          subText={{ token: 'blockedContactsManageDescription' }}
          onClick={() => dispatch(userSettingsModal({ userSettingsPage: 'blocked-contacts' }))}
        />
      </PanelButtonGroup>
    </SettingsPage>
  );
}

function CommunityTrimming() {
  const forceUpdate = useForceUpdate();
  return (
    <SettingsToggleBasic
      baseDataTestId="conversation-trimming"
      text={{ token: 'conversationsMessageTrimmingTrimCommunities' }}
      subText={{ token: 'conversationsMessageTrimmingTrimCommunitiesDescription' }}
      active={isTrimmingCommunities()}
      onClick={async () => {
        await toggleCommunitiesPruning();
        forceUpdate();
      }}
    />
  );
}

const isTrimmingCommunities = () => Storage.getBoolOr(SettingsKey.settingsOpengroupPruning, false);

/**
 * The next start deletes old messages by the stored item. What the row shows is what is turned around,
 * even if the main process's copy says otherwise.
 */
async function toggleCommunitiesPruning(): Promise<void> {
  try {
    const newValue = !isTrimmingCommunities();
    await Storage.put(SettingsKey.settingsOpengroupPruning, newValue);
    await window.setOpengroupPruning(newValue);
    ToastUtils.pushRestartNeeded();
  } catch (error) {
    log.warn('toggleCommunitiesPruning change error:', error);
  }
}

function SpellCheck() {
  const forceUpdate = useForceUpdate();
  return (
    <SettingsToggleBasic
      baseDataTestId="spell-check"
      text={{ token: 'conversationsSpellCheck' }}
      subText={{ token: 'conversationsSpellCheckDescription' }}
      active={isSpellCheckEnabled()}
      onClick={async () => {
        const saving = toggleSpellCheck();
        forceUpdate();
        await saving;
      }}
    />
  );
}
