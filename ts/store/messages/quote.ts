/** Describes the message to which another one replies. */
import { isUsAnyTolvanFromCache } from '../../messaging/communities/blinded_ids';
import { processQuoteAttachment } from '../../messaging/messages/render_props/attachment_props';
import type { MessageModelProps, MessageQuote } from '../../shared/message_records';
import { PubKey } from '../../shared/pub_key';
import { lookupQuoteInStore } from '../conversations/message_window';
import { createSelector } from '../create_selector';
import type { InboxState } from '../store';
import { getMessagePropsByMessageId } from './props';

/**
 * The null that describeQuote returns for a message without a quote is taken out here.
 */
export type MessageQuoteProps = NonNullable<ReturnType<typeof describeQuote>>;

const getQuote = (state: InboxState, id: string | undefined) =>
  getMessagePropsByMessageId(state, id)?.propsForMessage.quote;

/** Finds the quoted message by its timestamp. Returns undefined if its conversation was deleted. */
function getQuoted(state: InboxState, id: string | undefined): MessageModelProps | undefined {
  // Without a quote this is Number(undefined), which is NaN. The next line stops at NaN and at 0
  // alike, so the store isn't searched.
  const timestamp = Number(getQuote(state, id)?.timestamp);
  if (!timestamp) return undefined;
  const { quotedMessages, conversationLookup } = state.conversations;
  const { foundProps } = lookupQuoteInStore({ timestamp, quotedMessagesInStore: quotedMessages });
  return conversationLookup.get(foundProps?.propsForMessage.convoId) && foundProps;
}

/**
 * Builds a new object only when the quote, the quoted message or our number changes. The inputs
 * must stay in the order of describeQuote's parameters.
 */
export const getMessageQuoteProps = createSelector(
  [getQuote, getQuoted, (state: InboxState) => state.user.ourNumber],
  describeQuote,
);

function describeQuote(
  quote: MessageQuote | undefined,
  quoted: MessageModelProps | undefined,
  ourNumber: string,
) {
  const timestamp = Number(quote?.timestamp);
  if (!quote || !timestamp) return null;
  // Judged by the author named in the quote, so it also works when the quoted message isn't found.
  const isFromMe = Boolean(quote.author) && isUsAnyTolvanFromCache(quote.author);
  if (!quoted) {
    // If the quote names us by a blinded id, our own number is given instead. Other authors stay
    // as the quote has them.
    const author = isFromMe && PubKey.isBlinded(quote.author) ? ourNumber : quote.author;
    return { referencedMessageNotFound: true, isFromMe, author, timestamp } as const;
  }
  const { text, attachments, sender, id, convoId, isDeleted } = quoted.propsForMessage;
  // Only the first attachment is described, even if the quoted message has several.
  const attachment = attachments?.[0] && processQuoteAttachment(attachments[0]);
  const found = { text, attachment, author: sender, id, convoId, isDeleted };
  return { ...found, referencedMessageNotFound: false, isFromMe, timestamp } as const;
}
