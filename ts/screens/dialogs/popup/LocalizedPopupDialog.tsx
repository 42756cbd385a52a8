/*
 * Draws a popup whose title, text and buttons come from the options it was opened with. A click
 * runs the button's own onClick first, and then closes the popup if the button asks for that.
 */
import { type DialogOptions, type PopupButton, VessaButtonType } from '../../../shared/dialogs';
import { updateLocalizedPopupDialog } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalLongDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { Localizer } from '../../../ui/text/Localizer';

type Popup = DialogOptions['localizedPopupDialog'];

/**
 * Used only if overrideButtons is undefined. An empty array is kept as it is, and draws no
 * buttons.
 */
const OKAY: PopupButton[] = [
  {
    label: { token: 'okay' },
    dataTestId: 'vessa-confirm-ok-button',
    // Does nothing, because closeAfterClick is enough to dismiss the popup.
    onClick() {},
    closeAfterClick: true,
  },
];

/** Shows a message, by default with a single "Okay" button. */
export default function LocalizedPopupDialog({
  title,
  description,
  overrideButtons: buttons = OKAY,
}: Popup) {
  const dispatch = useAppDispatch();
  // Closing the popup this way runs no button's onClick, so an opener can't count on one of them
  // being called.
  const close = () => dispatch(updateLocalizedPopupDialog(null));
  // The token of a label is also the React key, so the buttons of one popup need different tokens.
  return (
    <VessaWrapperModal
      modalId="localizedPopupDialog"
      headerChildren={<ModalBasicHeader title={<Localizer {...title} />} showExitIcon />}
      onClose={close}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          {buttons.map(({ label, buttonType, dataTestId, onClick, closeAfterClick }) => (
            <VessaButton
              key={label.token}
              buttonType={buttonType ?? VessaButtonType.Simple}
              dataTestId={dataTestId}
              onClick={async () => {
                // The popup stays open while a returned promise is pending. If it rejects, the
                // next line isn't reached and the popup remains.
                await onClick();
                if (closeAfterClick) close();
              }}
            >
              <Localizer {...label} />
            </VessaButton>
          ))}
        </ModalActionsContainer>
      }
    >
      <ModalLongDescription localizerProps={description} dataTestId="modal-description" />
    </VessaWrapperModal>
  );
}
