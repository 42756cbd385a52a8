/*
 * Shows a confirmation for a list of account keys, runs the block or unblock, and closes only once
 * that has succeeded. The keys and the action come from the dialog's state in the store, and
 * closing means setting that state to null. The names are looked up from the keys and serve only
 * for the wording.
 */
import { tr } from '../../../localization/locale_tools';
import type { TokenRecord } from '../../../localization/tokens';
import { BlockedNumberController } from '../../../messaging/conversations/blocked_contacts';
import type { DialogOptions } from '../../../shared/dialogs';
import { useConversationsNicknameRealNameOrShortenPubkey } from '../../../store/conversations/hooks';
import { updateBlockOrUnblockModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { runAction } from '../../actions/run_action';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';

/** Asks before blocking a contact, or unblocking one or several. */
export default function BlockOrUnblockDialog({
  action,
  pubkeys,
  onConfirmed,
}: DialogOptions['blockOrUnblockModal']) {
  const dispatch = useAppDispatch();
  const names = useConversationsNicknameRealNameOrShortenPubkey(pubkeys);
  const close = () => dispatch(updateBlockOrUnblockModal(null));
  const isEmpty = pubkeys.length === 0;
  // This hook has to stand above the early return, since React needs the same hooks on every
  // render. With no keys there is nothing to ask about, so the dialog is given up.
  useCloseWhenLost('blockOrUnblockModal', isEmpty);
  if (isEmpty) return null;

  const title = tr(action === 'block' ? 'block' : 'blockUnblock');
  const confirm = async () => {
    const isSaved = await runAction(async () => {
      // Unblocking hands over the whole list in one call, while blocking goes one key at a time
      // and stops at the first that throws.
      if (action === 'unblock') await BlockedNumberController.unblockAll(pubkeys);
      else for (const pubkey of pubkeys) await BlockedNumberController.block(pubkey);
    });
    // After a failure the dialog stays open, so the user can try again or cancel.
    if (!isSaved) return;
    close();
    onConfirmed?.();
  };
  return (
    <VessaWrapperModal
      modalId="blockOrUnblockModal"
      headerChildren={<ModalBasicHeader title={title} />}
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction text={title} isDanger onClick={confirm} />
          <ModalAction text={tr('cancel')} onClick={close} />
        </ModalActions>
      }
    >
      <ModalDescription localizerProps={describe(action, names)} dataTestId="modal-description" />
    </VessaWrapperModal>
  );
}

/**
 * The wording depends on how many names there are. Blocking names the first only. For unblocking,
 * three names such as A, B and C give others a length of 2, so the text gets name A and count 2:
 * the count leaves out the person named.
 */
function describe(action: 'block' | 'unblock', [name, ...others]: string[]): TokenRecord {
  if (action === 'block') return { token: 'blockDescription', name };
  if (others.length === 0) return { token: 'blockUnblockName', name };
  if (others.length === 1) return { token: 'blockUnblockNameTwo', name };
  return { token: 'blockUnblockNameMultiple', name, count: others.length };
}
