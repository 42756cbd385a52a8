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

/** The settings of the open conversation. Closes when another conversation is opened. */
export default function ConversationSettingsDialog(state: ConversationSettingsModalState) {
  useReturnOfFocus();
  const isOpen = useSelectedConversationKey() === state.conversationId;
  useCloseWhenLost('conversationSettingsModal', !isOpen);
  if (!isOpen) return null;
  const Page = PAGES[state.settingsModalPage];
  if (!Page) throw new Error('Invalid modalPage');
  return <Page {...state} />;
}

/**
 * Returns the focus to where it was before the dialog opened. After a change of pages, the dialog frame would
 * return it to the previous page, which no longer exists.
 */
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
