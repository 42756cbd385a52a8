/*
 * Leads the user through erasing the account in two steps held in local state: choose what to
 * erase, then confirm. The same "Clear" button serves both steps, and `clear` decides by
 * askingConfirmation which one it is in. The chosen mode picks its texts and its erasing function
 * from one table. If the dialog opens with a mode to resume, it skips both steps and starts
 * erasing at once.
 */
import { useEffect, useState } from 'react';
import {
  deleteAccountLocally,
  deleteEverythingAndNetworkData,
} from '../../../account/account_wipe';
import { tr } from '../../../localization/locale_tools';
import {
  type DeletionMode,
  type DialogOptions,
  VessaButtonColor,
  VessaButtonType,
} from '../../../shared/dialogs';
import { updateDeleteAccountModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { getState } from '../../../store/page_store';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { VessaRadioGroup } from '../../../ui/buttons/VessaRadioGroup';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import {
  ModalActionsContainer,
  ModalDescription,
  ModalFlexContainer,
} from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { OpenPaymentsNote } from './OpenPaymentsNote';

/**
 * Ties each mode to its texts and its erasing function. `satisfies` makes the type check fail if a
 * mode has no entry, while `as const` keeps the tokens as literal types. A mode added here also
 * gets a radio button, since the list is built from these keys.
 */
const MODES = {
  device_only: {
    label: 'clearDeviceOnly',
    question: 'clearDeviceDescription',
    note: 'Deleting everything on device but keeping network data',
    erase: deleteAccountLocally,
  },
  device_and_network: {
    label: 'clearDeviceAndNetwork',
    question: 'clearDeviceAndNetworkConfirm',
    note: 'Deleting everything including network data',
    erase: deleteEverythingAndNetworkData,
  },
} as const satisfies Record<DeletionMode, object>;

/**
 * Keeps the order of the table, so "device_only" is the first radio button.
 */
const modes = Object.keys(MODES) as DeletionMode[];
/**
 * Narrows the radio group's plain string to a mode. Object.hasOwn also refuses inherited names
 * such as "toString", which the `in` operator would accept.
 */
const isDeletionMode = (value: string): value is DeletionMode => Object.hasOwn(MODES, value);

/** Asks what to erase, then asks for confirmation. The second "Clear" erases the account. */
export default function DeleteAccountModal({ resumed }: DialogOptions['deleteAccountModal']) {
  const dispatch = useAppDispatch();
  const [deleteMode, setDeleteMode] = useState<DeletionMode>(resumed ?? 'device_only');
  // With a mode to resume, this is true from the first render. The call to `clear` in the effect
  // below therefore passes the confirmation check and erases without a click.
  const [askingConfirmation, setAskingConfirmation] = useState(Boolean(resumed));
  const [isLoading, setIsLoading] = useState(false);
  const close = () => dispatch(updateDeleteAccountModal(null));

  const clear = async () => {
    // The first click stops here and only changes the question. Without this return, one click
    // would erase the account.
    if (!askingConfirmation) return setAskingConfirmation(true);
    // Disables both buttons and takes away the close action, so a second click can't start another
    // deletion. After a success it isn't reset.
    setIsLoading(true);
    const { note, erase } = MODES[deleteMode];
    log.warn(note);
    try {
      await erase();
    } catch (error) {
      log.warn('erasing the account failed', error);
      // Makes the buttons work again after a failure. The dialog stays at the confirmation step
      // with the same mode, so the next "Clear" tries again and "Cancel" closes it.
      setIsLoading(false);
      return;
    }
    // After a success, the application restarts. If it asks the user a question instead, close this dialog,
    // which would cover the question.
    if (getState()?.modals.confirmModal) close();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: goes on with the deletion once, when it opens
  useEffect(() => {
    // The promise can be ignored because `clear` catches and logs what the erasing function
    // throws.
    if (resumed) void clear();
  }, []);
  return (
    <VessaWrapperModal
      modalId="deleteAccountModal"
      headerChildren={<ModalBasicHeader title={tr('clearDataAll')} />}
      // During the deletion, the dialog can't be closed: users would think that this cancels the deletion.
      onClose={isLoading ? undefined : close}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text={tr('clear')}
            buttonType={VessaButtonType.Simple}
            buttonColor={VessaButtonColor.Danger}
            disabled={isLoading}
            dataTestId="vessa-confirm-ok-button"
            onClick={clear}
          />
          <VessaButton
            text={tr('cancel')}
            buttonType={VessaButtonType.Simple}
            disabled={isLoading}
            dataTestId="vessa-confirm-cancel-button"
            onClick={close}
          />
        </ModalActionsContainer>
      }
    >
      <ModalFlexContainer>
        <ModalDescription
          localizerProps={{
            token: askingConfirmation ? MODES[deleteMode].question : 'clearDataAllDescription',
          }}
          dataTestId="modal-description"
          isNextQuestion={askingConfirmation}
        />
        {!askingConfirmation && (
          <VessaRadioGroup
            group="delete_account"
            initialItem={deleteMode}
            onClick={value => isDeletionMode(value) && setDeleteMode(value)}
            items={modes.map(mode => ({
              value: mode,
              label: tr(MODES[mode].label),
              inputDataTestId: `input-${mode}`,
              labelDataTestId: `label-${mode}`,
            }))}
          />
        )}
        <OpenPaymentsNote />
        <VessaSpinner $loading={isLoading} />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}
