/*
 * Lays out the conversation settings: trimming of community messages, spell check, audio autoplay
 * and a link to the blocked contacts. The toggles are tied to the database by their setting key.
 * Trimming and spell check bring their own toggle function, while autoplay leaves the change to
 * the row. The last row changes no setting but opens another settings page through the store.
 */
import { saveWithMain, toggleSpellCheck } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { userSettingsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { SettingsChevronBasic, SettingsToggle } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';

export function ConversationSettingsPage(state: UserSettingsPageState) {
  const dispatch = useAppDispatch();
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'conversationsMessageTrimming' }}>
        <SettingsToggle
          baseDataTestId="conversation-trimming"
          text={{ token: 'conversationsMessageTrimmingTrimCommunities' }}
          subText={{ token: 'conversationsMessageTrimmingTrimCommunitiesDescription' }}
          settingKey={SettingsKey.settingsOpengroupPruning}
          toggle={toggleCommunitiesPruning}
        />
      </SettingsSection>
      <SettingsSection title={{ token: 'spellChecker' }}>
        <SettingsToggle
          baseDataTestId="spell-check"
          text={{ token: 'conversationsSpellCheck' }}
          subText={{ token: 'conversationsSpellCheckDescription' }}
          settingKey={SettingsKey.settingsSpellCheck}
          isOnByDefault
          toggle={toggleSpellCheck}
        />
      </SettingsSection>
      <SettingsSection title={{ token: 'conversationsAudioMessages' }}>
        <SettingsToggle
          settingKey={SettingsKey.audioAutoplay}
          baseDataTestId="audio-message-autoplay"
          text={{ token: 'conversationsAutoplayAudioMessage' }}
          subText={{ token: 'conversationsAutoplayAudioMessageDescription' }}
        />
      </SettingsSection>
      <SettingsSection title={{ token: 'conversationsBlockedContacts' }}>
        <SettingsChevronBasic
          baseDataTestId="blocked-contacts"
          text={{ token: 'conversationsBlockedContacts' }}
          subText={{ token: 'blockedContactsManageDescription' }}
          onClick={() => dispatch(userSettingsModal({ userSettingsPage: 'blocked-contacts' }))}
        />
      </SettingsSection>
    </SettingsPage>
  );
}

/**
 * Turns the deletion of old community messages on or off. Inverts the value in the database, which the row
 * shows. The main process's copy of the setting may differ.
 */
async function toggleCommunitiesPruning(): Promise<void> {
  // The fallback must match what the row shows for a setting that was never stored. The row isn't
  // marked isOnByDefault, so both take it as off: the first click reads false and saves true. With
  // a different fallback, that click would seem to do nothing.
  const newValue = !Storage.getBoolOr(SettingsKey.settingsOpengroupPruning, false);
  // Hands over the key, the new value and the window function for the main process together, so
  // that both copies get the same value, even if they differed before.
  await saveWithMain(SettingsKey.settingsOpengroupPruning, newValue, window.setOpengroupPruning);
  // Comes after the awaited save, so a failed save doesn't ask for a restart.
  ToastUtils.pushRestartNeeded();
}
