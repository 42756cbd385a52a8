/*
 * Supplies the callback that asks before a conversation's messages are cleared, then clears them
 * on this device or for a whole group. The hook works out from the store whether clearing for
 * everyone is possible, which decides both the question and whether the dialog has a choice. The
 * answer then leads to one of two functions, each of which shows its own notice when it is done.
 */
import { tr } from '../../../localization/locale_tools';
import { clearConversation } from '../../../messaging/conversations/clear';
import { deleteGroupMessagesBeforeNow } from '../../../messaging/groups/change_details';
import type { ConfirmModalState } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { PubKey } from '../../../shared/pub_key';
import {
  useIsGroupV2,
  useIsKickedFromGroup,
  useWeAreAdminWithKey,
} from '../../../store/conversations/group_hooks';
import {
  useConversationPropsById,
  useConversationUsernameWithFallback,
  useIsMe,
  useIsPrivate,
  useIsPublic,
} from '../../../store/conversations/hooks';
import { log } from '../../../util/logger';
import { confirmFirst } from '../confirm';

const HERE = 'clearOnThisDevice';
const EVERYWHERE = 'clearMessagesForEveryone';

/** Asks before clearing a conversation. Admins of a group may clear it for everybody. */
export function useClearAllMessagesCb(conversationId: string | undefined): (() => void) | null {
  const isKnown = useConversationPropsById(conversationId) !== undefined;
  const isKicked = useIsKickedFromGroup(conversationId);
  const isGroupV2 = useIsGroupV2(conversationId);
  const hasKey = useWeAreAdminWithKey(conversationId);
  // Both are needed: without the group's admin key the choice isn't shown, and clearing stays
  // local.
  const canClearForEveryone = isGroupV2 && hasKey;
  const question = useQuestion(conversationId, canClearForEveryone);
  if (!conversationId || !isKnown || isKicked) return null;
  const radioOptions = {
    items: ([HERE, EVERYWHERE] as const).map(value => ({ value, label: tr(value) })),
    defaultSelectedValue: HERE,
  };
  return () =>
    confirmFirst({
      title: { token: 'clearMessages' },
      i18nMessage: question,
      okText: { token: 'clear' },
      conversationId,
      radioOptions: canClearForEveryone ? radioOptions : undefined,
      // Without radio options nothing can be chosen, so everything other than an explicit
      // EVERYWHERE falls back to the local deletion.
      onClickOk: chosen =>
        chosen === EVERYWHERE ? clearForEveryone(conversationId) : clearHere(conversationId),
    });
}

function useQuestion(
  id: string | undefined,
  canClearForEveryone: boolean,
): ConfirmModalState['i18nMessage'] {
  const name = useConversationUsernameWithFallback(true, id);
  const isMe = useIsMe(id);
  const isPublic = useIsPublic(id);
  const isPrivate = useIsPrivate(id);
  // The order of the tests matters: the chat with ourselves comes first, so that it keeps its own
  // text even if it also counts as private.
  if (isMe) return { token: 'clearMessagesNoteToSelfDescriptionUpdated' };
  if (isPublic) return { token: 'clearMessagesCommunityUpdated', community_name: name };
  // An admin with the key gets the same text as a private chat, and a plain member of the same
  // group gets the group text below.
  if (isPrivate || canClearForEveryone) {
    return { token: 'clearMessagesChatDescriptionUpdated', name };
  }
  return { token: 'clearMessagesGroupDescriptionUpdated', group_name: name };
}

async function clearHere(conversationId: string): Promise<void> {
  await clearConversation(conversationId);
  ToastUtils.pushDeleted(2);
}

/**
 * Writes the deletion into the group's configuration, so that the devices of all members delete the messages.
 */
async function clearForEveryone(groupPk: string): Promise<void> {
  // This stands outside the try, so a wrong id rejects to the caller instead of showing the
  // failure notice.
  if (!PubKey.is03Pubkey(groupPk)) throw new Error('only groups can be cleared for everyone');
  try {
    await deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false });
  } catch (error) {
    log.warn('the group was not cleared for everybody:', error);
    ToastUtils.pushFailedToDelete(2);
    // Without this return the notice of success would follow the one of failure.
    return;
  }
  ToastUtils.pushDeleted(2);
}
