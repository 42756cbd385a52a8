import { SettingsKey } from '../../data/settings_key';
import { isSignWithRecoveryPhrase, Storage } from '../../data/storage';

const CONVERSATIONS_WORTH_KEEPING = 3;

/**
 * Asks the user to save the recovery password when the list shows the third conversation. Accounts that
 * already have more are never asked. Call it after each new conversation.
 */
export async function handleShowRecoveryPhrasePrompt(shownConversations: number): Promise<void> {
  const { showRecoveryPhrasePrompt, dismissedRecoveryPhrasePrompt } = SettingsKey;
  const isSettled =
    isSignWithRecoveryPhrase() ||
    Storage.get(showRecoveryPhrasePrompt) ||
    Storage.get(dismissedRecoveryPhrasePrompt);
  if (isSettled || shownConversations < CONVERSATIONS_WORTH_KEEPING) return;
  const isLate = shownConversations > CONVERSATIONS_WORTH_KEEPING;
  await Storage.put(isLate ? dismissedRecoveryPhrasePrompt : showRecoveryPhrasePrompt, true);
}
