/*
 * Draws a modal that shows an address and offers to open or copy it. Both buttons are built by
 * andClose, which passes the address to the given action and then closes the modal.
 */
import { tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import { updateOpenUrlModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalLongDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { copyUrl, openUrlNoDialog } from '../../actions/links/open_link';

/** Shows the whole address of a link before opening it in the browser. */
export default function OpenUrlModal({ urlToOpen }: DialogOptions['openUrlModal']) {
  const dispatch = useAppDispatch();
  const close = () => dispatch(updateOpenUrlModal(null));
  // Returns a click handler instead of acting at once, so it can be called while rendering. The
  // action gets urlToOpen unchanged; the lower-case form is only for display.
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
        <ModalActions>
          <ModalAction
            text={tr('open')}
            isDanger
            onClick={andClose(openUrlNoDialog)}
            dataTestId="open-url-confirm-button"
          />
          <ModalAction
            text={tr('urlCopy')}
            onClick={andClose(copyUrl)}
            dataTestId="copy-url-button"
          />
        </ModalActions>
      }
    >
      <ModalLongDescription
        localizerProps={{ token: 'urlOpenDescription', url: lowerHost(urlToOpen) }}
        dataTestId="modal-description"
      />
    </VessaWrapperModal>
  );
}

/** Writes the host in lower case: a capital "I" looks like a small "l", and could imitate another host. */
function lowerHost(url: string): string {
  // The match runs from the start through the "//" and up to the next "/", "?" or "#". A host
  // "AIB" followed by "/Path" thus becomes "aib/Path": the rest keeps its case, which can matter
  // to a server. An address without "//", such as one for mail, doesn't match and is shown as it
  // is.
  return url.replace(/^[^/?#]*\/\/[^/?#]+/, start => start.toLowerCase());
}
