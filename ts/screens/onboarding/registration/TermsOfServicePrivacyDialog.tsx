/*
 * Offers two buttons that hand a web address to `window.openExternal`. The `show` property comes
 * from the onboarding store by way of `ModalContainer`, and closing dispatches null to that store.
 * The buttons dispatch nothing, which is why the dialog remains after a click.
 */
import { useDispatch } from 'react-redux';
import { tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { VessaButtonType } from '../../../shared/dialogs';
import { updateTermsOfServicePrivacyModal } from '../../../store/onboarding/store';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import {
  ModalActionsContainer,
  ModalDescription,
  ModalFlexContainer,
} from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';

/**
 * Links to the terms of service and the privacy policy. Stays open after a click, since users may read both.
 */
export function TermsOfServicePrivacyDialog({ show }: { show: boolean }) {
  // React needs the same hooks on each render, so this one must stay above the early return.
  const dispatch = useDispatch();
  if (!show) return null;
  // `QuitModal` has the same `modalId`. `ModalContainer` names this id as the top dialog as long
  // as no link dialog is open, so a different id here would no longer match the context.
  return (
    <VessaWrapperModal
      modalId="confirmModal"
      headerChildren={<ModalBasicHeader title={tr('urlOpen')} showExitIcon />}
      onClose={() => dispatch(updateTermsOfServicePrivacyModal(null))}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text={tr('onboardingTos')}
            ariaLabel="Terms of service button"
            buttonType={VessaButtonType.Simple}
            onClick={() => window.openExternal(APP_URL.TERMS_OF_SERVICE)}
            dataTestId="terms-of-service-button"
          />
          <VessaButton
            text={tr('onboardingPrivacy')}
            ariaLabel="Privacy policy button"
            buttonType={VessaButtonType.Simple}
            onClick={() => window.openExternal(APP_URL.PRIVACY_POLICY)}
            dataTestId="privacy-policy-button"
          />
        </ModalActionsContainer>
      }
    >
      <ModalFlexContainer>
        <ModalDescription
          localizerProps={{ token: 'urlOpenBrowser' }}
          dataTestId="modal-description"
        />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}
