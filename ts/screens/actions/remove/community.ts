/*
 * Supplies the callback that asks before leaving a community and then deletes it, or null if the
 * conversation isn't a community. The dialog's confirm handler does the work.
 */
import { deleteCommunity } from '../../../messaging/conversations/remove/community';
import {
  useConversationUsernameWithFallback,
  useIsPublic,
} from '../../../store/conversations/hooks';
import { prepareToClose } from '../../../store/dialogs/prepare_to_close';
import { confirmFirst } from '../confirm';

export function useShowLeaveCommunityCb(conversationId: string | undefined): (() => void) | null {
  const isPublic = useIsPublic(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  if (!conversationId || !isPublic) return null;
  return () =>
    confirmFirst({
      title: { token: 'communityLeave' },
      i18nMessage: { token: 'groupLeaveDescription', group_name: name },
      okText: { token: 'leave' },
      conversationId,
      marksAsLoading: true,
      onClickOk: async () => {
        // Prepared before the deletion but called only after it: if deleteCommunity rejects,
        // closeSettings is never reached.
        const closeSettings = prepareToClose('conversationSettingsModal');
        await deleteCommunity(conversationId);
        closeSettings();
      },
    });
}
