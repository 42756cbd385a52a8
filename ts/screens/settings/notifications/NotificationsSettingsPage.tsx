/*
 * Lets the user turn notifications on or off, choose how much they reveal, and try the result. A
 * single stored value covers both the switch and the choice: it is either 'off' or the value of
 * one of the options. A second key remembers the last choice while notifications are off. Both the
 * switch and the radio rows write through `choose`, and the page follows the stored setting
 * without a copy of its own.
 */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { tr } from '../../../localization/locale_tools';
import type { NotificationSetting } from '../../../messaging/notifications/notification_status';
import { Notifications } from '../../../messaging/notifications/notifications';
import { type UserSettingsPageState, VessaButtonColor } from '../../../shared/dialogs';
import { isAudioNotificationSupported } from '../../../shared/platform_support';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SpacerLG } from '../../../ui/layout/Spacer';
import { useSetting } from '../../common/hooks/use_setting';
import { SettingsRadioBasic, SettingsToggle, SettingsToggleBasic } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';

/**
 * The order here is the order of the radio rows. `as const` keeps the values and text tokens as
 * literal types, so they fit `NotificationSetting` and the translation functions. There is no
 * entry for 'off', which belongs to the switch.
 */
const OPTIONS = [
  {
    value: 'message',
    text: 'notificationsContentShowNameAndContent',
    subText: 'notificationSenderNameAndPreview',
  },
  {
    value: 'name',
    text: 'notificationsContentShowNameOnly',
    subText: 'notificationSenderNameOnly',
  },
  {
    value: 'count',
    text: 'notificationsContentShowNoNameOrContent',
    subText: 'notificationsGenericOnly',
  },
] as const;

export function NotificationsSettingsPage(state: UserSettingsPageState) {
  const setting = useSetting<NotificationSetting>(SettingsKey.settingsNotification, 'message');
  const isOn = setting !== 'off';
  // `setting` is the value from this render, so the old choice is saved correctly even though both
  // writes start together. With 'name' chosen, turning off stores 'off' and remembers 'name'. Pass
  // 'off' only while notifications are on, as the switch does, or 'off' itself would be
  // remembered. For other values the second item is false, which `Promise.all` accepts.
  const choose = (value: NotificationSetting) =>
    Promise.all([
      Storage.put(SettingsKey.settingsNotification, value),
      // Store the current choice, which is restored when notifications are turned on again.
      value === 'off' && Storage.put(SettingsKey.notificationBeforeOff, setting),
    ]);
  // Reads the remembered choice at the moment of the click. If there is none, it falls back to
  // 'message', the same default as for the setting itself.
  const turnOn = () =>
    choose(Storage.get<NotificationSetting>(SettingsKey.notificationBeforeOff) || 'message');
  // The options are rendered only while notifications are on, so `chosen` is never 'off' in
  // `NotificationsContent`.
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'vessaNotifications' }}>
        <SettingsToggleBasic
          baseDataTestId="notifications"
          text={{ token: 'vessaNotifications' }}
          subText={{ token: 'enableNotifications' }}
          active={isOn}
          onClick={() => (isOn ? choose('off') : turnOn())}
        />
      </SettingsSection>
      {isOn && <NotificationsContent chosen={setting} onChoose={choose} />}
    </SettingsPage>
  );
}

interface NotificationsContentProps {
  chosen: NotificationSetting;
  /**
   * Returns void, so the promise from `choose` is dropped here, and the rows do not wait for the
   * writes to finish.
   */
  onChoose: (value: NotificationSetting) => void;
}

/**
 * The sound switch appears only where the platform supports it. The preview button uses the choice
 * that is in force, so it shows the effect of the row selected above it.
 */
function NotificationsContent({ chosen, onChoose }: NotificationsContentProps) {
  return (
    <>
      {isAudioNotificationSupported() && (
        <SettingsSection title={{ token: 'notificationsSoundDesktop' }}>
          <SettingsToggle
            settingKey={SettingsKey.settingsAudioNotification}
            baseDataTestId="audio-notifications"
            text={{ token: 'notificationsSoundDesktop' }}
            subText={{ token: 'notificationsMakeSound' }}
          />
        </SettingsSection>
      )}
      <SettingsSection
        title={{ token: 'notificationDisplay' }}
        description={{ token: 'contentNotificationDescription' }}
      >
        {OPTIONS.map(({ value, text, subText }) => (
          <SettingsRadioBasic
            key={value}
            baseDataTestId={`set-notifications-${value}`}
            text={{ token: text }}
            subText={{ token: subText }}
            value={value}
            isSelected={value === chosen}
            onClick={() => onChoose(value)}
          />
        ))}
      </SettingsSection>
      <SpacerLG />
      <VessaButton
        text={tr('previewNotification')}
        buttonColor={VessaButtonColor.PrimaryDark}
        style={{ alignSelf: 'flex-start' }}
        onClick={() => showPreview(chosen)}
      />
    </>
  );
}

/** Shows a sample notification. It belongs to no chat, so a click on it only shows the window. */
function showPreview(setting: NotificationSetting): void {
  // Finds the chosen row, so that the preview's message is that row's own label. The fixed text
  // stands in for a setting without a row, such as 'off'.
  const option = OPTIONS.find(({ value }) => value === setting);
  // The time in the id keeps previews from different moments apart, so that each counts as a
  // conversation of its own.
  Notifications.addPreviewNotification({
    conversationId: `preview-notification-${Date.now()}`,
    message: option ? tr(option.text) : 'Message body',
    title: tr('preview'),
    isExpiringMessage: false,
  });
}
