import { SettingsKey } from '../../data/settings_key';
import { isSignWithRecoveryPhrase, Storage } from '../../data/storage';

const CONVERSATIONS_WORTH_KEEPING = 3;

/**
 * Whoever has gathered a few conversations is asked once to write the recovery password down. With more
 * already there, as on an old account, the question never comes. To be called after each new
 * conversation, with the number of those that the list shows.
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
