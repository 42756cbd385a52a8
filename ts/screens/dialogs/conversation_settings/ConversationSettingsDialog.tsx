/*
 * Picks the settings page named in the dialog's state and draws it, as long as its conversation is
 * the selected one. Going to another page means changing that state, not mounting another dialog.
 */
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
  const isOpen = useSelectedConversationKey() === state.conversationId;
  useCloseWhenLost('conversationSettingsModal', !isOpen);
  if (!isOpen) return null;
  // Each page is a different component, so React unmounts the old one on a change of page, and
  // state kept in it, such as a timer not yet saved, is lost.
  const Page = PAGES[state.settingsModalPage];
  if (!Page) throw new Error('Invalid modalPage');
  return <Page {...state} />;
}
