/*
 * Lists the rows of the settings home screen in three groups and turns each click into one or more
 * store actions. Most rows go through `open`, which puts the name of another settings page into
 * the settings dialog state. The rows for the onion path and for clearing data open dialogs of
 * their own, and the message requests row leaves settings for the left pane. The component keeps
 * no state itself: what it shows depends on one stored setting, and the effects of a click go
 * through `dispatch`.
 */
import { SettingsKey } from '../../../data/settings_key';
import type { UserSettingsPage } from '../../../shared/dialogs';
import { resetConversationExternal } from '../../../store/conversations/slice';
import {
  onionPathModal,
  updateDeleteAccountModal,
  userSettingsModal,
} from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { sectionActions } from '../../../store/section/slice';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { PanelButtonGroup } from '../../../ui/panel_rows/PanelButton';
import {
  PanelIconButton,
  PanelIconLucideIcon,
  PanelIconVessaLegacyIcon,
} from '../../../ui/panel_rows/PanelIconButton';
import { useSetting } from '../../common/hooks/use_setting';
import { OnionStatusLight } from '../onion_path/OnionStatusLight';

const { LOCK_KEYHOLE, VOLUME_2, MESSAGE_SQUARE, PAINTBRUSH_VERTICAL } = LUCIDE_ICONS_UNICODE;
const { MESSAGE_SQUARE_WARNING, SETTINGS, TRASH2 } = LUCIDE_ICONS_UNICODE;

export function Entries() {
  const dispatch = useAppDispatch();
  // Any falsy value keeps the recovery password row visible. When the setting is truthy, just that
  // row disappears, and the help and clear data rows of the same group stay.
  const isRecoveryPasswordHidden = useSetting(SettingsKey.hideRecoveryPassword);
  // Takes the page first and returns the click handler, so `open('privacy')` can be called while
  // rendering without dispatching anything. With a single arrow, each render would dispatch at
  // once. The `UserSettingsPage` type makes a misspelt page name a compile error.
  const open = (userSettingsPage: UserSettingsPage) => () =>
    dispatch(userSettingsModal({ userSettingsPage }));
  return (
    <>
      <PanelButtonGroup>
        <PanelIconButton
          text={{ token: 'onionRoutingPath' }}
          iconElement={<OnionStatusLight inActionPanel={false} />}
          dataTestId="path-light-container"
          onClick={() => dispatch(onionPathModal({}))}
        />
        <PanelIconButton
          text={{ token: 'networkName' }}
          iconElement={<PanelIconVessaLegacyIcon iconType="vessaToken" iconColor="currentColor" />}
          dataTestId="vessa-network-settings-menu-item"
          onClick={open('network')}
        />
      </PanelButtonGroup>
      <PanelButtonGroup>
        <PanelIconButton
          text={{ token: 'vessaPrivacy' }}
          iconElement={<PanelIconLucideIcon unicode={LOCK_KEYHOLE} />}
          dataTestId="privacy-settings-menu-item"
          onClick={open('privacy')}
        />
        <PanelIconButton
          text={{ token: 'vessaNotifications' }}
          iconElement={<PanelIconLucideIcon unicode={VOLUME_2} />}
          dataTestId="notifications-settings-menu-item"
          onClick={open('notifications')}
        />
        <PanelIconButton
          text={{ token: 'vessaConversations' }}
          iconElement={<PanelIconLucideIcon unicode={MESSAGE_SQUARE} />}
          dataTestId="conversations-settings-menu-item"
          onClick={open('conversations')}
        />
        <PanelIconButton
          text={{ token: 'vessaAppearance' }}
          iconElement={<PanelIconLucideIcon unicode={PAINTBRUSH_VERTICAL} />}
          dataTestId="appearance-settings-menu-item"
          onClick={open('appearance')}
        />
        <PanelIconButton
          text={{ token: 'vessaMessageRequests' }}
          iconElement={<PanelIconLucideIcon unicode={MESSAGE_SQUARE_WARNING} />}
          dataTestId="message-requests-settings-menu-item"
          onClick={() => {
            // This row does not use `open`, because its target is an overlay of the left pane and
            // not a settings page.
            dispatch(sectionActions.setLeftOverlayMode({ type: 'message-requests', params: null }));
            // Null in place of a page object closes the settings dialog, which would otherwise
            // stay open over the overlay chosen above.
            dispatch(userSettingsModal(null));
            // The conversation state is reset too, so one click changes three separate parts of
            // the store. Keep the three dispatches together when this row changes.
            dispatch(resetConversationExternal());
          }}
        />
        <PanelIconButton
          text={{ token: 'preferences' }}
          iconElement={<PanelIconLucideIcon unicode={SETTINGS} />}
          dataTestId="preferences-settings-menu-item"
          onClick={open('preferences')}
        />
      </PanelButtonGroup>
      <PanelButtonGroup>
        {!isRecoveryPasswordHidden && (
          <PanelIconButton
            text={{ token: 'vessaRecoveryPassword' }}
            iconElement={
              <PanelIconVessaLegacyIcon iconType="recoveryPasswordFill" iconColor="currentColor" />
            }
            dataTestId="recovery-password-settings-menu-item"
            onClick={open('recovery-password')}
          />
        )}
        <PanelIconButton
          text={{ token: 'vessaHelp' }}
          iconElement={
            <PanelIconVessaLegacyIcon iconType="questionNoCircle" iconColor="currentColor" />
          }
          dataTestId="help-settings-menu-item"
          onClick={open('help')}
        />
        <PanelIconButton
          text={{ token: 'vessaClearData' }}
          iconElement={<PanelIconLucideIcon unicode={TRASH2} />}
          color="var(--danger-color)"
          dataTestId="clear-data-settings-menu-item"
          onClick={() => dispatch(updateDeleteAccountModal({}))}
        />
      </PanelButtonGroup>
    </>
  );
}
