/*
 * Draws a donation dialog in one of two layouts, chosen by whether the variant is the appeal. Both
 * of its buttons and the modal's own closing go through the same close function, which records the
 * interaction and then clears the dialog's state in the store. The main button records a click
 * first, opens the donation page or a warning about the link, and then closes as well.
 */
import type { ReactNode } from 'react';
import { tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import {
  CTAVariant,
  type DialogOptions,
  VessaButtonColor,
  VessaButtonType,
} from '../../../shared/dialogs';
import { updateVessaCTA } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { VessaButton, VessaButtonShape } from '../../../ui/buttons/VessaButton';
import { VessaButtonShiny } from '../../../ui/buttons/VessaButtonShiny';
import { ModalActionsContainer } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { Localizer } from '../../../ui/text/Localizer';
import { log } from '../../../util/logger';
import {
  type CTAInteraction,
  registerCtaInteraction,
} from '../../actions/call_to_action/cta_history';
import { openUrlNoDialog } from '../../actions/links/open_link';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import styles from './call_to_action.module.css';

/**
 * Shared by both buttons so that they keep the same shape and height side by side.
 */
const BUTTON = {
  buttonShape: VessaButtonShape.Square,
  buttonType: VessaButtonType.Solid,
  fontWeight: 400,
  style: { height: 46 },
};

/** Asks the user for a donation, and counts how often the dialog is closed and its link is clicked. */
export default function VessaCTA({ variant }: DialogOptions['vessaCTAModal']) {
  const dispatch = useAppDispatch();
  // Recording runs in the background: nobody waits for it, and a failure is logged, so it can't
  // keep the dialog from closing or the link from opening.
  const count = (interaction: CTAInteraction) =>
    void registerCtaInteraction(variant, interaction).catch(error =>
      log.warn('could not store what was done with a call to action', error),
    );
  const close = () => {
    count('close');
    dispatch(updateVessaCTA(null));
  };
  // The appeal has one button in a single column, so it offers the floating close button instead,
  // and a click outside doesn't close it. Other variants have two columns with a "maybe later"
  // button and can be closed by a click outside.
  const isAppeal = variant === CTAVariant.DONATE_APPEAL;
  const act = () => {
    // A click on the main button is recorded twice, as an action here and as a close in close().
    // The number of closes therefore includes those that followed a click on the link.
    count('action');
    // The appeal opens the page directly. The other variants show the link warning first, which is
    // given dispatch because it is a dialog of its own.
    if (isAppeal) openUrlNoDialog(APP_URL.DONATE);
    else showLinkVisitWarningDialog(APP_URL.DONATE, dispatch);
    close();
  };
  const title = tr(isAppeal ? 'ongoingAppeal' : 'donateVessaHelp');
  return (
    <VessaWrapperModal
      modalId="vessaCTAModal"
      ariaLabel={title}
      onClose={close}
      shouldOverflow
      moveHeaderIntoScrollableBody
      removeScrollbarGutter
      clickOutsideDeactivates={!isAppeal}
      showFloatingCloseButton={isAppeal}
      style={{ backgroundColor: 'var(--background-primary-color)' }}
      headerChildren={<div className={isAppeal ? styles.appealPicture : styles.genericPicture} />}
      buttonChildren={
        <ModalActionsContainer
          buttonType={VessaButtonType.Simple}
          maxWidth="unset"
          style={{
            display: 'grid',
            gridTemplateColumns: isAppeal ? '1fr' : '1fr 1fr',
            justifyItems: 'center',
            boxSizing: 'border-box',
            gap: 'var(--margins-sm)',
            padding: '0 var(--margins-md)',
            marginBlock: 'var(--margins-xl) var(--margins-md)',
          }}
        >
          <VessaButtonShiny
            {...BUTTON}
            text={tr(isAppeal ? 'readMoreCapital' : 'donate')}
            shinyContainerStyle={{ width: isAppeal ? '50%' : '100%' }}
            dataTestId="cta-confirm-button"
            onClick={act}
          />
          {!isAppeal && (
            <VessaButton
              {...BUTTON}
              text={tr('maybeLater')}
              buttonColor={VessaButtonColor.Tertiary}
              width="100%"
              dataTestId="cta-cancel-button"
              onClick={close}
            />
          )}
        </ModalActionsContainer>
      }
    >
      <Texts
        title={title}
        text={
          <Localizer token={isAppeal ? 'ongoingAppealDescription' : 'donateVessaDescription'} />
        }
      />
    </VessaWrapperModal>
  );
}

/**
 * The test ids are the same for all variants, so a test can find the heading and the body without
 * knowing which one is shown.
 */
function Texts({ title, text }: { title: string; text: ReactNode }) {
  return (
    <>
      <div className={styles.title} data-testid="cta-heading">
        {title}
      </div>
      <div className={styles.text} data-testid="cta-body">
        {text}
      </div>
    </>
  );
}
