/*
 * Draws the bar for a pending message request in the selected conversation. An outgoing request
 * gets just an explanation, while an incoming one also gets the buttons to accept, delete or
 * block. The answers come from action hooks, and the buttons for deleting and blocking are left
 * out when their hook returns no handler.
 */
import { tr } from '../../../localization/locale_tools';
import { VessaButtonColor } from '../../../shared/dialogs';
import { useIsIncomingRequest, useIsOutgoingRequest } from '../../../store/conversations/hooks';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { useAcceptMessageRequest, useDeclineMessageRequest } from '../../actions/requests';
import {
  ConversationIncomingRequestExplanation,
  ConversationOutgoingRequestExplanation,
} from './explanations';
import styles from './requests.module.css';

/** The bar above the composer while a message request has not been answered. */
export function ConversationMessageRequestButtons() {
  const id = useSelectedConversationKey();
  const isIncoming = useIsIncomingRequest(id);
  const isOutgoing = useIsOutgoingRequest(id);
  const accept = useAcceptMessageRequest(id);
  // Deleting and blocking are the same action with a different option. Both hooks run in each
  // render, even if no bar is drawn, because hooks must not be called after a conditional return.
  const decline = useDeclineMessageRequest(id, { alsoBlock: false });
  const block = useDeclineMessageRequest(id, { alsoBlock: true });
  if (!id || !(isIncoming || isOutgoing)) return null;
  // Tested first, so a conversation that counted as both outgoing and incoming would show no
  // answer buttons.
  if (isOutgoing) {
    return (
      <div className={styles.bar}>
        <ConversationOutgoingRequestExplanation />
      </div>
    );
  }
  return (
    <div className={styles.bar}>
      {block && (
        <button
          type="button"
          className={styles.block}
          data-testid="decline-and-block-message-request"
          onClick={block}
        >
          {tr('block')}
        </button>
      )}
      <ConversationIncomingRequestExplanation />
      <div className={styles.answers}>
        <VessaButton
          text={tr('accept')}
          buttonColor={VessaButtonColor.PrimaryDark}
          dataTestId="accept-message-request"
          onClick={accept ?? undefined}
        />
        {decline && (
          <VessaButton
            text={tr('delete')}
            buttonColor={VessaButtonColor.Danger}
            dataTestId="delete-message-request"
            onClick={decline}
          />
        )}
      </div>
    </div>
  );
}
