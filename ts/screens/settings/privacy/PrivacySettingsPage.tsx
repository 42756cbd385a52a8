import { toggleCallMediaPermissionsTo, toggleMediaPermissions } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import {
  useHasGiphyIntegrationEnabled,
  useHasLinkPreviewEnabled,
  useWeHaveBlindedMsgRequestsEnabled,
} from '../../../store/settings/selectors';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../ui/panel_rows/PanelButton';
import { getFeatureFlagMemo } from '../../../util/feature_flags';
import { UserConfigWrapperActions } from '../../../webworker/wrappers/user_config';
import { toggleGiphyIntegration } from '../../actions/gif_search';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { SettingsToggleBasic, StoredToggle } from '../rows';
import { SettingsPage } from '../SettingsPage';
import { ZeltoAccountSection } from './AccountSection';
import { askBeforeTurningOn } from './ask_before_turning_on';
import { PasswordSubSection } from './PasswordSubSection';

/** What others learn of us, and what this application may do. */
export function PrivacySettingsPage(state: UserSettingsPageState) {
  return (
    <SettingsPage state={state}>
      <ZeltoAccountSection />

      <PanelLabelWithDescription title={{ token: 'callsSettings' }} />
      <PanelButtonGroup>
        <MediaPermissions />
      </PanelButtonGroup>

      <PanelLabelWithDescription title={{ token: 'vessaMessageRequests' }} />
      <PanelButtonGroup>
        <CommunityMessageRequests />
      </PanelButtonGroup>

      <PanelLabelWithDescription title={{ token: 'readReceipts' }} />
      <PanelButtonGroup>
        <StoredToggle
          settingKey={SettingsKey.settingsReadReceipt}
          baseDataTestId="enable-read-receipts"
          text={{ token: 'readReceipts' }}
          subText={{ token: 'readReceiptsDescription' }}
        />
      </PanelButtonGroup>

      <PanelLabelWithDescription title={{ token: 'typingIndicators' }} />
      <PanelButtonGroup>
        <StoredToggle
          settingKey={SettingsKey.settingsTypingIndicator}
          baseDataTestId="enable-typing-indicators"
          text={{ token: 'typingIndicators' }}
          subText={{ token: 'typingIndicatorsDescription' }}
        />
      </PanelButtonGroup>

      <PanelLabelWithDescription title={{ token: 'linkPreviews' }} />
      <PanelButtonGroup>
        <LinkPreviews />
      </PanelButtonGroup>

      {getFeatureFlagMemo('canToggleGiphy') && <GifSearch />}

      <PanelLabelWithDescription title={{ token: 'passwords' }} />
      <PasswordSubSection />
    </SettingsPage>
  );
}

/** One row changes the other: there are no calls without the microphone. */
function MediaPermissions() {
  const forceUpdate = useForceUpdate();
  const canCall = window.getCallMediaPermissions();
  const allowCalls = (isAllowed: boolean) => {
    toggleCallMediaPermissionsTo(isAllowed);
    forceUpdate();
  };
  const toggleCallMediaPermissions = () => {
    if (canCall) return allowCalls(false);
    askBeforeTurningOn({
      title: { token: 'callsVoiceAndVideoBeta' },
      i18nMessage: { token: 'callsVoiceAndVideoModalDescription' },
      onClickOk: () => allowCalls(true),
      onClickCancel: () => allowCalls(false),
    });
  };
  return (
    <>
      <SettingsToggleBasic
        baseDataTestId="enable-calls"
        text={{ token: 'callsVoiceAndVideoBeta' }}
        subText={{ token: 'callsVoiceAndVideoToggleDescription' }}
        active={canCall}
        onClick={toggleCallMediaPermissions}
      />
      <SettingsToggleBasic
        baseDataTestId="enable-microphone"
        text={{ token: 'permissionsMicrophone' }}
        subText={{ token: 'permissionsMicrophoneDescriptionIos' }}
        active={window.getMediaPermissions()}
        onClick={() => {
          toggleMediaPermissions();
          forceUpdate();
        }}
      />
    </>
  );
}

/** Our other devices learn it from the configuration. */
function CommunityMessageRequests() {
  const isEnabled = useWeHaveBlindedMsgRequestsEnabled();
  return (
    <SettingsToggleBasic
      baseDataTestId="enable-communities-message-requests"
      text={{ token: 'messageRequestsCommunities' }}
      subText={{ token: 'messageRequestsCommunitiesDescription' }}
      active={isEnabled}
      onClick={async () => {
        await Storage.put(SettingsKey.hasBlindedMsgRequestsEnabled, !isEnabled);
        await UserConfigWrapperActions.setEnableBlindedMsgRequest(!isEnabled);
      }}
    />
  );
}

function LinkPreviews() {
  const isEnabled = useHasLinkPreviewEnabled();
  const store = (value: boolean) => Storage.put(SettingsKey.settingsLinkPreview, value);
  const toggleLinkPreviews = async () => {
    if (!isEnabled) {
      askBeforeTurningOn({
        title: { token: 'linkPreviewsSend' },
        i18nMessage: { token: 'linkPreviewsSendModalDescription' },
        onClickOk: () => store(true),
      });
      return;
    }
    await store(false);
    // the next link may offer them again
    await Storage.put(SettingsKey.hasLinkPreviewPopupBeenDisplayed, false);
  };
  return (
    <SettingsToggleBasic
      baseDataTestId="enable-link-previews"
      text={{ token: 'linkPreviewsSend' }}
      subText={{ token: 'linkPreviewsDescription' }}
      active={isEnabled}
      onClick={toggleLinkPreviews}
    />
  );
}

function GifSearch() {
  const isEnabled = useHasGiphyIntegrationEnabled();
  return (
    <>
      <PanelLabelWithDescription title={{ token: 'giphyWarning' }} />
      <PanelButtonGroup>
        <SettingsToggleBasic
          baseDataTestId="enable-giphy-integration"
          text={{ token: 'giphyWarning' }}
          subText={{ token: 'giphyIntegrationDescription' }}
          active={isEnabled}
          onClick={() => toggleGiphyIntegration(isEnabled)}
        />
      </PanelButtonGroup>
    </>
  );
}
