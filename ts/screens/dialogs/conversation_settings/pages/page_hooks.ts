/** What the pages of the dialog have in common: a title, and where one comes from them. */
import { tr } from '../../../../localization/locale_tools';
import type {
  ConversationSettingsModalPage,
  ConversationSettingsModalState,
} from '../../../../shared/dialogs';
import { updateConversationSettingsModal } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { useShowConversationSettingsFor } from '../../../actions/conversation_settings';

const TITLES = {
  default: 'vessaSettings',
  notifications: 'vessaNotifications',
  disappearing_message: 'disappearingMessages',
} as const;

export const useTitleFromPage = (page: ConversationSettingsModalPage = 'default') =>
  tr(TITLES[page]);

/** None where nothing lies behind the page. */
export function useBackActionForPage({
  conversationId,
  settingsModalPage,
  standalonePage,
}: ConversationSettingsModalState): (() => void) | undefined {
  const show = useShowConversationSettingsFor(conversationId);
  if (!show || settingsModalPage === 'default' || standalonePage) return undefined;
  return () => show({ settingsModalPage: 'default' });
}

/** Leaves the page: back to where it was opened from, or out of the dialog. */
export function useCloseActionFromPage(state: ConversationSettingsModalState): () => void {
  const dispatch = useAppDispatch();
  const goBack = useBackActionForPage(state);
  return goBack ?? (() => dispatch(updateConversationSettingsModal(null)));
}
