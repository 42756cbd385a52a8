/*
 * Offers a row to set an application password while none is stored, and otherwise two rows to
 * change or remove it. Storing happens elsewhere: each row only opens the password page of the
 * settings dialog and tells it which action to perform.
 */
import { useSyncExternalStore } from 'react';
import { getPasswordHash } from '../../../data/storage';
import { tr } from '../../../localization/locale_tools';
import { type PasswordAction, VessaButtonColor } from '../../../shared/dialogs';
import { userSettingsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { listenToSettings } from '../../common/hooks/use_setting';
import { SettingsPanelButtonInlineBasic } from '../rows';

export function PasswordSubSection() {
  const dispatch = useAppDispatch();
  // The snapshot is a boolean, not the hash. React compares snapshots, so the rows are drawn again
  // when a password appears or disappears, but not when one hash replaces another.
  const hasPassword = useSyncExternalStore(listenToSettings, () => Boolean(getPasswordHash()));
  // Returns the click handler instead of dispatching at once, so `open('set')` can be called while
  // drawing.
  const open = (passwordAction: PasswordAction) => () =>
    dispatch(userSettingsModal({ userSettingsPage: 'password', passwordAction }));
  if (!hasPassword) {
    return (
      <SettingsPanelButtonInlineBasic
        baseDataTestId="set-password"
        text={{ token: 'passwordSet' }}
        subText={{ token: 'passwordSetShortDescription' }}
        buttonText={tr('set')}
        buttonColor={VessaButtonColor.PrimaryDark}
        onClick={open('set')}
      />
    );
  }
  return (
    <>
      <SettingsPanelButtonInlineBasic
        baseDataTestId="change-password"
        text={{ token: 'passwordChange' }}
        subText={{ token: 'passwordChangeShortDescription' }}
        buttonText={tr('change')}
        buttonColor={VessaButtonColor.PrimaryDark}
        onClick={open('change')}
      />
      <SettingsPanelButtonInlineBasic
        baseDataTestId="remove-password"
        text={{ token: 'passwordRemove' }}
        subText={{ token: 'passwordRemoveShortDescription' }}
        buttonText={tr('remove')}
        buttonColor={VessaButtonColor.Danger}
        onClick={open('remove')}
      />
    </>
  );
}
