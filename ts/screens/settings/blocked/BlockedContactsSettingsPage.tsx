/*
 * Lists the blocked contacts and lets the user select some of them to unblock. The rows change the
 * local selection, and the button hands that selection to a confirmation dialog through the store.
 * The unblocking itself isn't done here. Once the block list changes, the rows and the selection
 * follow from it at the next render.
 */
import { useState } from 'react';
import { shallowEqual } from 'react-redux';
import { tr } from '../../../localization/locale_tools';
import { BlockedNumberController } from '../../../messaging/conversations/blocked_contacts';
import {
  type UserSettingsPageState,
  VessaButtonColor,
  VessaButtonType,
} from '../../../shared/dialogs';
import { updateBlockOrUnblockModal } from '../../../store/dialogs/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalActionsContainer } from '../../../ui/dialog/parts';
import { MemberListItem } from '../../common/MemberListItem';
import { SettingsPage, SettingsSection } from '../SettingsPage';
import styles from './blocked.module.css';

export function BlockedContactsSettingsPage(state: UserSettingsPageState) {
  const dispatch = useAppDispatch();
  // Holds the ids as they were clicked, and may still contain contacts that have since been
  // unblocked elsewhere. Read `selected` instead.
  const [chosen, setSelected] = useState<string[]>([]);
  // The block list is not part of the store. But blocking or unblocking also changes a conversation in the
  // store, so this selector runs again.
  const blocked = useAppSelector(() => BlockedNumberController.getBlockedNumbers(), shallowEqual);
  // Drops ids that are no longer blocked. With A and B chosen and only B and C blocked, B remains.
  // The button, the rows and the dialog all use this list, so a contact without a row can't be
  // sent to the dialog.
  const selected = chosen.filter(id => blocked.includes(id));
  const askToUnblock = () =>
    dispatch(
      updateBlockOrUnblockModal({
        action: 'unblock',
        pubkeys: selected,
        // Empties the selection through the dialog's callback and not right after the dispatch, so
        // the selection stays if the user doesn't confirm.
        onConfirmed: () => setSelected([]),
      }),
    );
  return (
    <SettingsPage
      state={state}
      buttonChildren={
        blocked.length > 0 && (
          <ModalActionsContainer buttonType={VessaButtonType.Outline}>
            <VessaButton
              text={tr('blockUnblock')}
              buttonColor={VessaButtonColor.Danger}
              buttonType={VessaButtonType.Outline}
              disabled={selected.length === 0}
              dataTestId="unblock-button-settings-screen"
              onClick={askToUnblock}
            />
          </ModalActionsContainer>
        )
      }
    >
      <SettingsSection title={{ token: 'conversationsBlockedContacts' }}>
        {blocked.length === 0 && <NoBlockedContacts />}
        {blocked.map(pubkey => (
          <MemberListItem
            key={pubkey}
            pubkey={pubkey}
            disableBg
            isSelected={selected.includes(pubkey)}
            onSelect={() => setSelected([...selected, pubkey])}
            onUnselect={() => setSelected(selected.filter(id => id !== pubkey))}
          />
        ))}
      </SettingsSection>
    </SettingsPage>
  );
}

function NoBlockedContacts() {
  return <div className={styles.none}>{tr('blockBlockedNone')}</div>;
}
