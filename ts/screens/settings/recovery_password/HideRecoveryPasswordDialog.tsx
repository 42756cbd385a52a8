/*
 * Shows the two warnings in one dialog and stores the setting after the second. The current step
 * is kept in the store: the first button dispatches 'secondWarning', which draws the same dialog
 * with another text and other buttons, and null closes it.
 */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { tr } from '../../../localization/locale_tools';
import { type DialogOptions, VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { updateHideRecoveryPasswordModal, userSettingsModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { VessaButton, type VessaButtonProps } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { runAction } from '../../actions/run_action';

/**
 * Hides the recovery password for good. It can't be shown again on this device, so there are two warnings.
 */
export default function HideRecoveryPasswordDialog({
  state,
}: Partial<DialogOptions['hideRecoveryPasswordModal']>) {
  const dispatch = useAppDispatch();
  // Without a state the dialog is closed. The return comes after the hook, since React needs the
  // same hooks in every drawing.
  if (!state) return null;
  const close = () => dispatch(updateHideRecoveryPasswordModal(null));
  const hide = async () => {
    // On a falsy result the dialog stays open at the second warning, so the user can try again or
    // cancel.
    if (!(await runAction(() => Storage.put(SettingsKey.hideRecoveryPassword, true)))) return;
    // The page with the words has nothing left to show, so the settings go back to their first
    // page.
    dispatch(userSettingsModal({ userSettingsPage: 'default' }));
    close();
  };
  // Any state other than 'firstWarning' counts as the second warning, and only that one offers the
  // button that hides.
  const isFirst = state === 'firstWarning';
  return (
    <VessaWrapperModal
      modalId="hideRecoveryPasswordModal"
      headerChildren={<ModalBasicHeader title={tr('recoveryPasswordHidePermanently')} />}
      onClose={close}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          {isFirst && (
            <DialogButton
              text={tr('theContinue')}
              buttonColor={VessaButtonColor.Danger}
              onClick={() => dispatch(updateHideRecoveryPasswordModal({ state: 'secondWarning' }))}
            />
          )}
          <DialogButton text={tr('cancel')} onClick={close} />
          {!isFirst && (
            <DialogButton text={tr('yes')} buttonColor={VessaButtonColor.Danger} onClick={hide} />
          )}
        </ModalActionsContainer>
      }
    >
      <ModalDescription
        localizerProps={{
          token: isFirst
            ? 'recoveryPasswordHidePermanentlyDescription1'
            : 'recoveryPasswordHidePermanentlyDescription2',
        }}
        isNextQuestion={!isFirst}
      />
    </VessaWrapperModal>
  );
}

/**
 * Takes only what differs between the buttons of this dialog. The type comes after the spread, so
 * it is the same for each.
 */
function DialogButton(props: Pick<VessaButtonProps, 'buttonColor' | 'onClick' | 'text'>) {
  return <VessaButton {...props} buttonType={VessaButtonType.Simple} />;
}
