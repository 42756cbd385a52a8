import { tr } from '../../../localization/locale_tools';
import { type DialogOptions, VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { updateOpenUrlModal } from '../../../store/dialogs/slice';
import { getAppDispatch } from '../../../store/hooks';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalLongDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { copyUrl, openUrlNoDialog } from '../../actions/links/open_link';

/** Otherwise parts of an address would change places in an Arabic text. */
const [LEFT_TO_RIGHT, END] = ['\u2066', '\u2069'];

/** Shows where a link leads before it is opened in the browser. */
export default function OpenUrlModal({ urlToOpen }: DialogOptions['openUrlModal']) {
  const dispatch = getAppDispatch();
  const close = () => dispatch(updateOpenUrlModal(null));
  const andClose = (act: (url: string) => void) => () => {
    act(urlToOpen);
    close();
  };
  return (
    <VessaWrapperModal
      modalId="openUrlModal"
      headerChildren={<ModalBasicHeader title={tr('urlOpen')} showExitIcon />}
      onClose={close}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text={tr('open')}
            buttonType={VessaButtonType.Simple}
            buttonColor={VessaButtonColor.Danger}
            onClick={andClose(openUrlNoDialog)}
            dataTestId="open-url-confirm-button"
          />
          <VessaButton
            text={tr('urlCopy')}
            buttonType={VessaButtonType.Simple}
            onClick={andClose(copyUrl)}
            dataTestId="copy-url-button"
          />
        </ModalActionsContainer>
      }
    >
      <ModalLongDescription
        localizerProps={{ token: 'urlOpenDescription', url: `${LEFT_TO_RIGHT}${urlToOpen}${END}` }}
        dataTestId="modal-description"
      />
    </VessaWrapperModal>
  );
}
