/*
 * Draws the quote inside a message and handles the click on it. The selector finds the quote by
 * the id of the quoting message, and `found` narrows it to an original that exists. That one
 * supplies text, file and jump target; otherwise `Quote` gets the author alone and a click shows a
 * toast.
 */
import type { MouseEvent } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { ToastUtils } from '../../../../shared/notices';
import { openConversationToSpecificMessage } from '../../../../store/conversations/open_conversation';
import { useAppSelector } from '../../../../store/hooks';
import { useMessageType } from '../../../../store/messages/hooks';
import { getMessageQuoteProps } from '../../../../store/messages/quote';
import { isKeyClick } from '../../../../ui/keyboard/keys';
import { log } from '../../../../util/logger';
import { useIsDetailMessageView } from '../../../common/contexts';
import { Quote } from './Quote';

/** The quoted message. A click jumps to the original. */
export function MessageQuote({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const quote = useAppSelector(state => getMessageQuoteProps(state, messageId));
  const found = quote?.referencedMessageNotFound === false ? quote : undefined;
  const isInvitation = useMessageType(found?.id) === 'community-invitation';
  // This return must stay below the hooks, because React needs the same hooks in each render.
  if (!quote) return null;
  const jump = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    // In the detail view the click leads nowhere, but by now it is already kept from the handlers
    // around the quote.
    if (isDetailView) return;
    if (!found) {
      ToastUtils.pushOriginalNotFound();
      log.warn('onQuoteClick: quote not valid');
      return;
    }
    void openConversationToSpecificMessage({
      conversationKey: found.convoId,
      messageIdToNavigateTo: found.id,
      shouldHighlightMessage: true,
      shouldFocusMessage: isKeyClick(event),
    });
  };
  return (
    <Quote
      author={quote.author}
      text={isInvitation ? tr('communityInvitation') : found?.text}
      attachment={found?.attachment}
      isDeleted={found?.isDeleted}
      onClick={jump}
    />
  );
}
