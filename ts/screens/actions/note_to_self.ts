/** Hides or shows Note to Self in the chat list. Its messages are kept. */
import { ConvoHub } from '../../messaging/conversations/registry';
import { delete1o1 } from '../../messaging/conversations/remove/private_chat';
import { NetworkTime } from '../../network/storage/network_time';
import { VessaButtonColor } from '../../shared/dialogs';
import { useIsHidden, useIsMe } from '../../store/conversations/hooks';
import { confirmFirst } from './confirm';

export function useHideNoteToSelfCb(conversationId: string | undefined): (() => void) | null {
  const isMe = useIsMe(conversationId);
  const isHidden = useIsHidden(conversationId);
  // The opposite test on `isHidden` in `useShowNoteToSelfCb` means that hiding and showing are not
  // offered together. For any conversation other than our own, both hooks return null.
  if (!conversationId || !isMe || isHidden) return null;
  return () =>
    confirmFirst({
      title: { token: 'noteToSelfHide' },
      i18nMessage: { token: 'noteToSelfHideDescription' },
      okText: { token: 'hide' },
      // Both flags matter here: the function is a general one for removing a private chat, and
      // these options limit it to hiding the chat and keeping its messages.
      onClickOk: () => delete1o1(conversationId, { justHidePrivate: true, keepMessages: true }),
    });
}

export function useShowNoteToSelfCb(conversationId: string | undefined): (() => void) | null {
  const isMe = useIsMe(conversationId);
  const isHidden = useIsHidden(conversationId);
  if (!conversationId || !isMe || !isHidden) return null;
  return () =>
    confirmFirst({
      title: { token: 'showNoteToSelf' },
      i18nMessage: { token: 'showNoteToSelfDescription' },
      okText: { token: 'show' },
      okTheme: undefined,
      closeTheme: VessaButtonColor.TextPrimary,
      onClickOk: async () => {
        // The conversation is looked up when the user confirms, not when the hook runs. If there
        // is none, the optional calls do nothing. The active time is set before unhiding, so the
        // chat already has its place in the list when it appears.
        const convo = ConvoHub.use().get(conversationId);
        // A chat that was never active would appear below all others.
        if (!convo?.isActive()) convo?.setActiveAt(NetworkTime.now());
        await convo?.unhideIfNeeded();
      },
    });
}
