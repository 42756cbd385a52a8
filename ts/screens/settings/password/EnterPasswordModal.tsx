/*
 * Checks the typed password with window.onTryPassword and tells the opener of a success through
 * setPasswordValid. The Enter key and the confirm button both run verify; a refusal shows an error
 * and leaves the dialog open for another attempt. Cancelling and closing both run dismiss, which
 * informs the opener through onClickClose. Both outcomes end by setting the dialog's entry in the
 * store to null.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import { updateEnterPasswordModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal, WrapperModalWidth } from '../../../ui/dialog/VessaWrapperModal';
import { ShowHideVessaInput } from '../../../ui/inputs/ShowHideVessaInput';
import { SpacerSM } from '../../../ui/layout/Spacer';
import { log } from '../../../util/logger';
import { useIsHere } from '../../common/hooks/use_is_here';

/** Asks for the application password before showing a protected screen. */
export default function EnterPasswordModal({
  setPasswordValid,
  onClickClose,
}: DialogOptions['enterPasswordModal']) {
  const dispatch = useAppDispatch();
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  // A function rather than a value, so that verify can ask after its wait. A plain value would be
  // the one from the render in which verify was created.
  const isHere = useIsHere();
  const close = () => dispatch(updateEnterPasswordModal(null));

  // A refusal arrives as a rejected promise; what onTryPassword resolves to isn't looked at. Any
  // failure of the call therefore shows the same text as a wrong password.
  const verify = async () => {
    try {
      // Sends an empty field down the same path as a wrong password, without calling
      // onTryPassword.
      if (!password) throw new Error('no password given');
      await window.onTryPassword(password);
    } catch (reason) {
      log.warn('the password was refused', reason);
      setError(tr('passwordIncorrect'));
      return;
    }
    // Stop if the user has cancelled the dialog while the password was being checked.
    if (!isHere()) return;
    setPasswordValid(true);
    close();
  };
  // Leaves setPasswordValid uncalled, so the opener's screen doesn't count the password as given.
  const dismiss = () => {
    onClickClose();
    close();
  };
  return (
    <VessaWrapperModal
      modalId="enterPasswordModal"
      $contentMinWidth={WrapperModalWidth.narrow}
      headerChildren={<ModalBasicHeader title={tr('vessaRecoveryPassword')} showExitIcon />}
      onClose={dismiss}
      buttonChildren={
        <ModalActions>
          <ModalAction text={tr('enter')} dataTestId="vessa-confirm-ok-button" onClick={verify} />
          <ModalAction
            text={tr('cancel')}
            isDanger
            dataTestId="vessa-confirm-cancel-button"
            onClick={dismiss}
          />
        </ModalActions>
      }
    >
      <SpacerSM />
      <ShowHideVessaInput
        value={password}
        onValueChanged={value => {
          setPassword(value);
          // The error belongs to the previous attempt, so it goes as soon as the text changes.
          setError('');
        }}
        onEnterPressed={verify}
        allowEscapeKeyPassthrough
        providedError={error}
        placeholder={tr('passwordEnter')}
        ariaLabel={tr('passwordEnter')}
        inputDataTestId="password-input"
        errorDataTestId="error-message"
        showHideButtonAriaLabels={{
          show: 'Reveal recovery password toggle',
          hide: 'Hide recovery password toggle',
        }}
        showHideButtonDataTestIds={{
          show: 'reveal-password-input-toggle',
          hide: 'hide-password-input-toggle',
        }}
      />
    </VessaWrapperModal>
  );
}
