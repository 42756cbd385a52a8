/*
 * Lets the user pick a chat for one message and sends a copy of the message there. A chosen row
 * goes through warnOfRecoveryPhrase with the text of the message, then forwardTo sends the copy,
 * closes the dialog and reports the result in toasts. The open dialog is state in the store, so
 * each step after an await checks isHere first: closing too late would close a dialog that belongs
 * to another message.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { sanitizeHtmlTags, tr } from '../../../localization/locale_tools';
import type { DialogOptions } from '../../../shared/dialogs';
import { listen } from '../../../shared/events';
import { ToastUtils } from '../../../shared/notices';
import { updateForwardModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { getMessagePropsByMessageId } from '../../../store/messages/props';
import { getState } from '../../../store/page_store';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { ModalSimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { log } from '../../../util/logger';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { warnOfRecoveryPhrase } from '../../actions/recovery_phrase';
import { useIsHere } from '../../common/hooks/use_is_here';
import { ForwardTargets } from './ForwardTargets';
import styles from './forward.module.css';
import { forwardMessage, isGone } from './forward_message';

/** The search text, kept for the next time the dialog is opened. */
let keptSearch = '';

/**
 * The dialog for choosing the chat to which a message is forwarded. The React key resets the dialog for each
 * message.
 */
export default function ForwardHost(options: DialogOptions['forwardModal']) {
  return <ForwardSheet key={options.messageId} {...options} />;
}

/** Closes when the message is deleted or expires. */
function ForwardSheet({ messageId }: DialogOptions['forwardModal']) {
  const dispatch = useAppDispatch();
  const [search, setSearch] = useState(keptSearch);
  // Stays true once set, because forwardTo closes the dialog after a failure as well as after a
  // success.
  const [isBusy, setIsBusy] = useState(false);
  // Read once, at the first render, so the text for warnOfRecoveryPhrase stays the same when the
  // message leaves the store while the dialog is open.
  const [text] = useState(
    () => getMessagePropsByMessageId(getState()!, messageId)?.propsForMessage.text ?? '',
  );
  const isHere = useIsHere();
  const close = () => dispatch(updateForwardModal(null));
  // As an effect event it can be called from the listener that is registered only once, and still
  // uses the current values.
  const closeIfGone = useEffectEvent(async () => {
    if ((await isGone(messageId)) && isHere()) close();
  });
  useEffect(() => listen('messagesGone', () => closeIfGone()), []);
  const field = useRef<HTMLDivElement>(null);
  // Typing replaces the kept text.
  useEffect(() => field.current?.querySelector('input')?.select(), []);
  // The state redraws the field and the list, while the module variable survives when the dialog
  // unmounts.
  const changeSearch = (text: string) => {
    keptSearch = text;
    setSearch(text);
  };
  // The toasts are outside the isHere check, so the user learns the result even after closing the
  // dialog. If one of three files is no longer stored, missingFiles is 1 and two toasts appear:
  // the error about the attachments and the success.
  const forwardTo = async (conversationId: string, name: string) => {
    setIsBusy(true);
    const forwarded = await tryToForward(messageId, conversationId);
    // The dialog may have been closed in the meantime, and opened for another message.
    if (isHere()) {
      keptSearch = '';
      close();
    }
    if (forwarded) {
      if (forwarded.missingFiles > 0) {
        ToastUtils.pushToastError('attachmentsExpired', tr('attachmentsExpired'));
      }
      ToastUtils.pushToastSuccess('forwarded', `Forwarded to ${sanitizeHtmlTags(name)}`);
    } else ToastUtils.pushToastError('forwardFailed', "Couldn't forward — try again");
  };
  return (
    <VessaWrapperModal
      modalId="forwardModal"
      onClose={close}
      headerChildren={<ModalBasicHeader title="Forward to…" showExitIcon />}
      $contentMinWidth="min(440px, 100%)"
      $contentMaxWidth="440px"
      removeScrollbarGutter
    >
      <div ref={field} className={styles.search}>
        <ModalSimpleVessaInput
          autoFocus
          allowEscapeKeyPassthrough
          value={search}
          placeholder={tr('search')}
          ariaLabel={tr('search')}
          onValueChanged={changeSearch}
        />
      </div>
      <ForwardTargets
        messageId={messageId}
        search={search}
        isDisabled={isBusy}
        onChosen={(id, name) => warnOfRecoveryPhrase(text, () => void forwardTo(id, name))}
      />
    </VessaWrapperModal>
  );
}

/**
 * Turns an exception into null, the value that forwardMessage also returns when it sends nothing,
 * so forwardTo has one failure branch. The await has to stay: without it, a rejected promise would
 * leave the try block uncaught.
 */
async function tryToForward(messageId: string, conversationId: string) {
  try {
    return await finishBeforeClosing(forwardMessage(messageId, conversationId));
  } catch (error) {
    log.warn('[dudizuz forward] failed', (error as Error).message);
    return null;
  }
}
