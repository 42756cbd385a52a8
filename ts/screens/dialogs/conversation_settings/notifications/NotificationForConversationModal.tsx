/*
 * Lets the user pick a notification setting and apply it with a button. A click on a radio row
 * changes local state only; the button hands the choice to the callback from
 * useSetNotificationsFor, and the page is left once that reports success. SettingsSubPage supplies
 * the frame around the rows and the button.
 */
import { useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import {
  type ConversationSettingsModalState,
  VessaButtonColor,
  VessaButtonType,
} from '../../../../shared/dialogs';
import { useNotificationSetting } from '../../../../store/conversations/hooks';
import { ModalBottomButtonWithBorder } from '../../../../ui/dialog/parts';
import { PanelButtonGroup } from '../../../../ui/panel_rows/PanelButton';
import { PanelButtonText } from '../../../../ui/panel_rows/PanelButtonText';
import { PanelRadioButton } from '../../../../ui/panel_rows/rows_with_action';
import {
  useLocalisedNotificationOptions,
  useSetNotificationsFor,
} from '../../../actions/notifications';
import { useCloseActionFromPage } from '../pages/page_hooks';
import { SettingsSubPage } from '../pages/SettingsSubPage';

/**
 * Keyed by the option values, as the rows look their ids up by value. Each row appends a suffix:
 * 'disabled' gives 'notifications-mute-button' and 'notifications-mute-radio-button'.
 */
const TEST_IDS = {
  all: 'notifications-all-messages',
  disabled: 'notifications-mute',
  mentions_only: 'notifications-mentions-only',
};

/** The page on which the user chooses which messages of the conversation cause notifications. */
export function NotificationForConversationModal(state: ConversationSettingsModalState) {
  const current = useNotificationSetting(state.conversationId);
  // The stored setting is just the starting value: later changes to it don't move the selection.
  // With 'all' stored, picking 'disabled' enables the button, and picking 'all' again disables it.
  const [selected, setSelected] = useState(current);
  const options = useLocalisedNotificationOptions('action');
  const setNotifications = useSetNotificationsFor(state.conversationId);
  const leave = useCloseActionFromPage(state);
  return (
    <SettingsSubPage
      state={state}
      button={
        <ModalBottomButtonWithBorder
          text={tr('set')}
          buttonType={VessaButtonType.Outline}
          buttonColor={VessaButtonColor.PrimaryDark}
          disabled={selected === current}
          dataTestId="notifications-set-button"
          onClick={async () => {
            // Awaited so that a falsy result keeps the page open with the selection intact.
            // Leaving leads to the first page if the user came from there, otherwise it closes the
            // dialog.
            if (await setNotifications(selected)) leave();
          }}
        />
      }
    >
      <PanelButtonGroup>
        {options.map(({ value, token }) => (
          <PanelRadioButton
            key={value}
            value={value}
            isSelected={value === selected}
            onSelect={() => setSelected(value)}
            textElement={<PanelButtonText text={{ token }} />}
            rowDataTestId={`${TEST_IDS[value]}-button`}
            radioInputDataTestId={`${TEST_IDS[value]}-radio-button`}
          />
        ))}
      </PanelButtonGroup>
    </SettingsSubPage>
  );
}
