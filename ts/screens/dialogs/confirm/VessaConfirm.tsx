/*
 * Shows one question with optional warning, quote and radio choices, and runs the caller's
 * handlers on the answer. The outer component numbers the questions so that each gets a fresh
 * inner component with its own choice and loading state. On OK the inner one shows a spinner,
 * awaits the action and then closes, whether or not the action failed. Every way of closing first
 * compares the store with the question this component was drawn for, since an action may replace
 * it while it runs.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../localization/locale_tools';
import { updateConversationInteractionState } from '../../../messaging/conversations/interactions';
import {
  type ConfirmModalState,
  type RadioOption,
  VessaButtonColor,
  VessaButtonType,
} from '../../../shared/dialogs';
import { useLastMessage } from '../../../store/conversations/hooks';
import { useConfirmModal } from '../../../store/dialogs/hooks';
import { updateConfirmModal } from '../../../store/dialogs/slice';
import { dispatch, getState } from '../../../store/page_store';
import { VessaButton, type VessaButtonProps } from '../../../ui/buttons/VessaButton';
import { VessaRadioGroup } from '../../../ui/buttons/VessaRadioGroup';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import {
  ModalActionsContainer,
  ModalDescription,
  ModalFlexContainer,
  ModalQuote,
  ModalWarning,
} from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { isCharacterKey } from '../../../ui/keyboard/key_predicates';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { Localizer } from '../../../ui/text/Localizer';
import { log } from '../../../util/logger';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import styles from './confirm.module.css';

/** Asks the user to confirm an action, for example one that can't be undone. */
export default function VessaConfirm(question: ConfirmModalState) {
  const asked = useConfirmModal();
  const [current, setCurrent] = useState({ asked, number: 1 });
  // Setting state while rendering makes React render again at once, before the children are drawn
  // with the old key. The comparison is by identity: a new state object raises the number, say
  // from 1 to 2, even if its text is the same. Without the condition this would loop forever.
  if (current.asked !== asked) setCurrent({ asked, number: current.number + 1 });
  // The new React key resets the choice and the spinner for each question.
  return <Question key={current.number} {...question} />;
}

function Question(question: ConfirmModalState) {
  const { title, showExitIcon, i18nMessage, warningMessage, radioOptions } = question;
  const { okText, okTheme, cancelText, hideCancel } = question;
  // closeTheme colours the cancel button only if okTheme is missing. A question that colours its
  // OK button thus has a cancel button without a colour of its own.
  const { closeTheme = VessaButtonColor.Danger, onClickOk, onClickCancel, onClickClose } = question;
  const [isLoading, setIsLoading] = useState(false);
  const [chosen, setChosen] = useState(() => findFirstChoice(radioOptions));
  const markAsLoading = useMarkInteractionAsLoading(
    question.marksAsLoading ? question.conversationId : undefined,
  );
  // This is the store's object, not a copy built from the props, because close() compares it by
  // identity. Handlers that are still running keep the value from their own render, even after
  // another question has taken over.
  const asked = useConfirmModal();

  const close = () => {
    // The action may have opened another confirmation. Leave that one open.
    if (getState()?.modals.confirmModal === asked) dispatch(updateConfirmModal(null));
  };
  const confirm = async () => {
    setIsLoading(true);
    markAsLoading();
    try {
      // The handler receives the value of the selected radio option, or undefined if there is
      // none.
      await onClickOk?.(chosen || undefined);
    } catch (error) {
      // The error ends here and the dialog closes as after a success. An action that wants the
      // user to learn of a failure must tell them itself.
      log.warn('a confirmed action failed:', error);
    }
    setIsLoading(false);
    close();
  };
  const dismiss = () => {
    // Stay open while the action runs: closing would look like cancelling it.
    if (isLoading || !onClickClose) return;
    onClickClose();
    close();
  };
  // A user who types on, or opens another chat with a shortcut, doesn't have to wait for the action.
  useWindowKeyDown(
    event => {
      // Only the dialog goes away; the action runs on. When it ends, close() finds that the store
      // no longer holds this question and does nothing. flushSync takes the dialog off the page
      // before the key handler returns, not in a later render. The space key is left out and
      // doesn't close it.
      if (isLoading && isCharacterKey(event) && event.key !== ' ') flushSync(close);
    },
    { isOnTop: true },
  );
  // Cancelling runs both handlers, so a caller that only needs to know that the user declined can
  // pass onClickClose alone: it covers the button and dismissal.
  const cancel = () => {
    onClickCancel?.();
    onClickClose?.();
    close();
  };
  // While loading, the buttons are disabled and their container is hidden but keeps its space, so
  // the dialog doesn't change its height.
  const button: Partial<VessaButtonProps> = {
    buttonType: VessaButtonType.Simple,
    fontWeight: 500,
    margin: 'var(--margins-xs)',
    disabled: isLoading,
  };
  return (
    <VessaWrapperModal
      modalId="confirmModal"
      headerChildren={
        title && <ModalBasicHeader title={<Localizer {...title} />} showExitIcon={showExitIcon} />
      }
      onClose={dismiss}
      buttonChildren={
        <div className={styles.actions}>
          <ModalActionsContainer
            buttonType={VessaButtonType.Simple}
            style={{ visibility: isLoading ? 'hidden' : undefined }}
          >
            <VessaButton
              {...button}
              buttonColor={okTheme}
              onClick={onClickOk && confirm}
              dataTestId="vessa-confirm-ok-button"
            >
              <Localizer {...okText} />
            </VessaButton>
            {!hideCancel && (
              <VessaButton
                {...button}
                buttonColor={okTheme ? undefined : closeTheme}
                onClick={cancel}
                dataTestId="vessa-confirm-cancel-button"
              >
                {cancelText ? <Localizer {...cancelText} /> : tr('cancel')}
              </VessaButton>
            )}
          </ModalActionsContainer>
          <VessaSpinner $loading={isLoading} $height="30px" />
        </div>
      }
    >
      <ModalFlexContainer>
        {i18nMessage && (
          <ModalDescription localizerProps={i18nMessage} dataTestId="modal-description" />
        )}
        {question.quote && <ModalQuote text={question.quote} />}
        {warningMessage && (
          <ModalWarning localizerProps={warningMessage} dataTestId="modal-warning" />
        )}
        {radioOptions && radioOptions.items.length > 0 && chosen !== '' && (
          <VessaRadioGroup
            group="vessa-confirm-radio-group"
            items={radioOptions.items}
            initialItem={chosen ?? ''}
            onClick={value => value && setChosen(value)}
          />
        )}
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}

/**
 * Returns the option that is selected at first. Returns undefined if there are no options, or all are
 * disabled.
 */
function findFirstChoice(options: ConfirmModalState['radioOptions']): string | undefined {
  const canBeChosen = (item: RadioOption) => !item.disabled;
  const preferred = options?.items.find(item => item.value === options.defaultSelectedValue);
  // A disabled default is passed over. With items a (enabled) and b (disabled) and default b, the
  // result is a.
  const first = preferred && canBeChosen(preferred) ? preferred : options?.items.find(canBeChosen);
  return first?.value;
}

/** Returns a function that makes the chat list show the running action, for example "Leaving". */
function useMarkInteractionAsLoading(conversationId: string | undefined): () => void {
  // The kind of action is taken from the conversation's last message. If that has none, there is
  // nothing to mark and the returned function does nothing.
  const type = useLastMessage(conversationId)?.interactionType;
  return () => {
    if (!conversationId || !type) return;
    // This isn't awaited: the confirmed action starts without waiting for the mark, and a failure
    // to set it is only logged.
    updateConversationInteractionState({ conversationId, type, status: 'loading' }).catch(error =>
      log.warn('could not mark the action on a conversation as running', error),
    );
  };
}
