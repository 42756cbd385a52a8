import { useEffect, useState } from 'react';
import type { ConversationSettingsModalState } from '../../../shared/dialogs';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';
import { DisappearingMessagesForConversationModal } from './disappearing/DisappearingMessagesForConversationModal';
import { NotificationForConversationModal } from './notifications/NotificationForConversationModal';
import { DefaultConversationSettingsModal } from './pages/DefaultConversationSettingsModal';

const PAGES = {
  default: DefaultConversationSettingsModal,
  notifications: NotificationForConversationModal,
  disappearing_message: DisappearingMessagesForConversationModal,
};

/** All about the open conversation. It does not stay when another one opens beneath it. */
export default function ConversationSettingsDialog(state: ConversationSettingsModalState) {
  useReturnOfFocus();
  const isOpen = useSelectedConversationKey() === state.conversationId;
  useCloseWhenLost('conversationSettingsModal', !isOpen);
  if (!isOpen) return null;
  const Page = PAGES[state.settingsModalPage];
  if (!Page) throw new Error('Invalid modalPage');
  return <Page {...state} />;
}

/** A page gives the focus back to the one before it, which is gone when the last one closes. */
function useReturnOfFocus(): void {
  const [focusedBefore] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      setTimeout(() => {
        const isLost = document.activeElement === document.body;
        if (isLost && focusedBefore instanceof HTMLElement) focusedBefore.focus();
      });
    },
    [focusedBefore],
  );
}
