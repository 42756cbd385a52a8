/** Takes the user's message out of the composer to send it, and puts it back if it can't be saved. */
import { formatNumber } from '../../../../localization/formats/generics';
import type { QuotedMessageDraft } from '../../../../shared/message_records';
import { ToastUtils } from '../../../../shared/notices';
import { getConversationPropsById } from '../../../../store/conversations/hooks';
import { quoteMessage, removeQuotedMessage } from '../../../../store/conversations/slice';
import { updateLocalizedPopupDialog } from '../../../../store/dialogs/slice';
import { dispatch, getState } from '../../../../store/page_store';
import {
  getWaitingAttachments,
  markAsBeingSent,
  type StagedAttachment,
} from '../../../../store/staged_attachments/slice';
import { ZUVODIZU_CONSTANTS } from '../../../../util/zuvodizu_constants';
import {
  type ComposerDraft,
  getDraftForConversation,
  getSendableTextFromDraft,
  updateDraftForConversation,
} from '../drafts';
import type { StagedLinkPreviewData } from '../link_preview/fetch_preview';
import { finishStaging } from '../staged/stage_files';

export interface Composed {
  conversationId: string;
  draft: ComposerDraft;
  body: string;
  staged: StagedAttachment[];
  quote: QuotedMessageDraft | undefined;
  preview: StagedLinkPreviewData | undefined;
}

const MOST_CHARACTERS = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD;

/**
 * Returns the content of the composer, except for its files. Returns undefined if the composer is empty. If
 * the message can't be sent, tells the user why and also returns undefined.
 */
export function readComposer(
  conversationId: string,
  shownPreview: StagedLinkPreviewData | undefined,
): Composed | undefined {
  const state = getState();
  const convo = state && getConversationPropsById(state, conversationId);
  if (!convo) return undefined;
  const { isBlocked, isPrivate, isKickedFromGroup } = convo;
  const draft = getDraftForConversation(conversationId);
  const body = getSendableTextFromDraft(draft);
  const staged = getWaitingAttachments(state, conversationId);
  const preview = shownPreview && body.includes(shownPreview.url) ? shownPreview : undefined;
  const quote = state.conversations.quotedMessageByConversation[conversationId];

  if ([...body].length > MOST_CHARACTERS) showTooLong();
  else if (isBlocked) ToastUtils.pushUnblockToSend();
  else if (!body && staged.length === 0) return undefined;
  else if (!isPrivate && isKickedFromGroup) ToastUtils.pushYouLeftTheGroup();
  else return { conversationId, draft, body, staged: [], quote, preview };
  return undefined;
}

function showTooLong(): void {
  const limit = formatNumber(MOST_CHARACTERS);
  dispatch(
    updateLocalizedPopupDialog({
      title: { token: 'modalMessageTooLongTitle' },
      description: { token: 'modalMessageTooLongDescription', limit },
    }),
  );
}

/** Clears the text field and the quote, so that the user can write the next message. */
export function takeOut({ conversationId }: Composed): void {
  updateDraftForConversation({ conversationKey: conversationId, draft: '' });
  dispatch(removeQuotedMessage(conversationId));
}

/**
 * Adds the files of the composer to the message, once all of them have been read. Marks them as being sent,
 * so that the next message doesn't include them. Returns undefined if one of them was refused.
 */
export async function addFiles(composed: Composed): Promise<Composed | undefined> {
  const { conversationId } = composed;
  let whole: Composed | undefined;
  await finishStaging(conversationId, isComplete => {
    if (!isComplete) return;
    whole = { ...composed, staged: getWaitingAttachments(getState()!, conversationId) };
    markFiles(whole, true);
  });
  return whole;
}

/** Puts a message back into the composer, before text that was written since. A newer quote is kept. */
export function putBack(composed: Composed): void {
  const { conversationId, draft, quote } = composed;
  const written = getDraftForConversation(conversationId);
  const both = [draft, written].filter(Boolean).join('\n');
  updateDraftForConversation({ conversationKey: conversationId, draft: both });
  markFiles(composed, false);
  const chosen = getState()?.conversations.quotedMessageByConversation[conversationId];
  if (quote && !chosen) dispatch(quoteMessage(quote));
}

function markFiles({ conversationId, staged }: Composed, isBeingSent: boolean): void {
  const ids = staged.map(one => one.stagedAttachmentId);
  dispatch(markAsBeingSent({ conversationKey: conversationId, ids, isBeingSent }));
}
