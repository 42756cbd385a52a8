/** The title of each page, and where its "back" and "close" buttons lead. */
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

/**
 * Returns what the "back" button does. Returns undefined for the first page, and for a page opened on its
 * own.
 */
export function useBackActionForPage({
  conversationId,
  settingsModalPage,
  standalonePage,
}: ConversationSettingsModalState): (() => void) | undefined {
  const show = useShowConversationSettingsFor(conversationId);
  if (!show || settingsModalPage === 'default' || standalonePage) return undefined;
  return () => show({ settingsModalPage: 'default' });
}

/**
 * Returns what the "close" button of a settings page does. It goes back to the first page of the dialog if
 * the user came from there. Otherwise it closes the dialog.
 */
export function useCloseActionFromPage(state: ConversationSettingsModalState): () => void {
  const dispatch = useAppDispatch();
  const goBack = useBackActionForPage(state);
  return goBack ?? (() => dispatch(updateConversationSettingsModal(null)));
}
