/*
 * Draws the privacy page of the settings and holds the actions behind its switches. The switches
 * show what is stored, read through `useSetting`, so a click moves a switch only by way of a
 * changed setting. Typing indicators need no more than the default action of `SettingsToggle`. The
 * others have a function or component of their own here, because they ask a question first, change
 * a second setting, or have more to update after storing.
 */
import { toggleCallMediaPermissionsTo, toggleMediaPermissions } from '../../../data/main_settings';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { StoredMessages } from '../../../messaging/messages/stored_messages';
import type { UserSettingsPageState } from '../../../shared/dialogs';
import { getState } from '../../../store/page_store';
import { getFeatureFlagMemo } from '../../../util/feature_flags';
import { UserConfigWrapperActions } from '../../../webworker/wrappers/user_config';
import { confirmFirst } from '../../actions/confirm';
import { toggleGiphyIntegration } from '../../actions/gif_search';
import { runAction } from '../../actions/run_action';
import { useSetting } from '../../common/hooks/use_setting';
import { SettingsToggle, SettingsToggleBasic } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';
import { PasswordSubSection } from './PasswordSubSection';
import { ZeltoAccountSection } from './ZeltoAccountSection';

export function PrivacySettingsPage(state: UserSettingsPageState) {
  return (
    <SettingsPage state={state}>
      <ZeltoAccountSection />

      <SettingsSection title={{ token: 'callsSettings' }}>
        <MediaPermissions />
      </SettingsSection>

      <SettingsSection title={{ token: 'vessaMessageRequests' }}>
        <CommunityMessageRequests />
      </SettingsSection>

      <SettingsSection title={{ token: 'readReceipts' }}>
        <SettingsToggle
          settingKey={SettingsKey.settingsReadReceipt}
          toggle={toggleReadReceipts}
          baseDataTestId="enable-read-receipts"
          text={{ token: 'readReceipts' }}
          subText={{ token: 'readReceiptsDescription' }}
        />
      </SettingsSection>

      <SettingsSection title={{ token: 'typingIndicators' }}>
        <SettingsToggle
          settingKey={SettingsKey.settingsTypingIndicator}
          baseDataTestId="enable-typing-indicators"
          text={{ token: 'typingIndicators' }}
          subText={{ token: 'typingIndicatorsDescription' }}
        />
      </SettingsSection>

      <SettingsSection title={{ token: 'linkPreviews' }}>
        <LinkPreviews />
      </SettingsSection>

      {getFeatureFlagMemo('canToggleGiphy') && <GifSearch />}

      <SettingsSection title={{ token: 'passwords' }}>
        <PasswordSubSection />
      </SettingsSection>
    </SettingsPage>
  );
}

/**
 * Turns read receipts on or off. Then draws our messages in the open chat again, since their ticks depend on
 * that.
 */
async function toggleReadReceipts(): Promise<void> {
  // The messages are visited only after the new value is stored, so that they are drawn with it.
  // If storing fails, the `await` throws and no message is touched.
  const { settingsReadReceipt } = SettingsKey;
  // Inverts the value that is stored at the time of the click. A setting that was never stored
  // counts as off, so the first click stores true.
  await Storage.put(settingsReadReceipt, !Storage.getBoolOr(settingsReadReceipt, false));
  // Without a state there are no messages to visit, and the loop ends at once.
  for (const { propsForMessage } of getState()?.conversations.messages ?? []) {
    if (propsForMessage.direction !== 'outgoing') continue;
    // Loads the messages one after another. One that is no longer found is skipped.
    (await StoredMessages.getMessageById(propsForMessage.id))?.dispatchMessageUpdate();
  }
}

/**
 * The switches for calls and for the microphone. Calls need the microphone, so each switch may change the
 * other.
 */
function MediaPermissions() {
  const canCall = useSetting(SettingsKey.callMediaPermissions);
  const canRecord = useSetting(SettingsKey.mediaPermissions);
  // `confirmFirst` isn't awaited, so the `runAction` of the row doesn't cover what the dialog's
  // buttons do later. That is why this has its own.
  const allowCalls = (isAllowed: boolean) =>
    runAction(() => toggleCallMediaPermissionsTo(isAllowed));
  const toggleCallMediaPermissions = () => {
    // Switching calls off needs no question. The promise is returned so that the row's `runAction`
    // can wait for it.
    if (canCall) return allowCalls(false);
    confirmFirst({
      title: { token: 'callsVoiceAndVideoBeta' },
      i18nMessage: { token: 'callsVoiceAndVideoModalDescription' },
      okText: { token: 'theContinue' },
      onClickOk: () => allowCalls(true),
      // Cancelling calls the same function with false, rather than just closing the question.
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
        active={canRecord}
        onClick={toggleMediaPermissions}
      />
    </>
  );
}

/**
 * Allows or refuses message requests from members of communities. Also saves the choice in the configuration,
 * for our other devices.
 */
function CommunityMessageRequests() {
  const isEnabled = useSetting(SettingsKey.hasBlindedMsgRequestsEnabled);
  return (
    <SettingsToggleBasic
      baseDataTestId="enable-communities-message-requests"
      text={{ token: 'messageRequestsCommunities' }}
      subText={{ token: 'messageRequestsCommunitiesDescription' }}
      active={isEnabled}
      onClick={async () => {
        // If this write fails, the `await` throws and the configuration stays as it was.
        await Storage.put(SettingsKey.hasBlindedMsgRequestsEnabled, !isEnabled);
        // Both writes use the `isEnabled` of the same drawing, so they get the same value. If the
        // switch shows on, both get false, even if the setting changes between them.
        await UserConfigWrapperActions.setEnableBlindedMsgRequest(!isEnabled);
      }}
    />
  );
}

/**
 * Asks before it turns link previews on, but turns them off at once.
 */
function LinkPreviews() {
  const isEnabled = useSetting(SettingsKey.settingsLinkPreview);
  const store = (value: boolean) => Storage.put(SettingsKey.settingsLinkPreview, value);
  const toggleLinkPreviews = async () => {
    if (!isEnabled) {
      confirmFirst({
        title: { token: 'linkPreviewsSend' },
        i18nMessage: { token: 'linkPreviewsSendModalDescription' },
        okText: { token: 'theContinue' },
        // Only this button stores anything. Cancelling has no handler here, unlike for calls,
        // since the setting is still off at that point.
        onClickOk: () => store(true),
      });
      // The question is still open here. Without this return, the lines for switching off would
      // run as well.
      return;
    }
    await store(false);
    // Allow the dialog that offers link previews to appear again.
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

/**
 * Drawn only if the feature flag is on, and therefore brings its own section, so that no empty
 * title remains without it. The click passes the state that the switch shows, not the wanted one:
 * true means that the integration is on now.
 */
function GifSearch() {
  const isEnabled = useSetting(SettingsKey.hasGiphyIntegrationEnabled);
  return (
    <SettingsSection title={{ token: 'giphyWarning' }}>
      <SettingsToggleBasic
        baseDataTestId="enable-giphy-integration"
        text={{ token: 'giphyWarning' }}
        subText={{ token: 'giphyIntegrationDescription' }}
        active={isEnabled}
        onClick={() => toggleGiphyIntegration(isEnabled)}
      />
    </SettingsSection>
  );
}
