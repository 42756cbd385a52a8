/** What the making of an account needs of the page. */
import { connectRegistration } from '../../account/account_manager';
import type { ConversationModel } from '../../messaging/conversations/conversation';
import { ConvoHub } from '../../messaging/conversations/registry';
import { VessaDisplayNameOnlyPrivate } from '../../messaging/profiles/profile_changes';
import { pollOnceForOurDisplayName } from '../../messaging/receiving/polling/fetch_display_name';
import { loadMessaging } from './load_messaging';

// The type parameter ties two of these functions together: the conversation that
// `getOrCreateNoteToSelf` delivers is the kind that `applyDisplayName` takes.
connectRegistration<ConversationModel>({
  pollOnceForOurDisplayName,
  initializeConfigWrappers: loadMessaging,
  // `ConvoHub.use()` is called only when registration asks for the chat, not while this module
  // loads.
  getOrCreateNoteToSelf: accountId => ConvoHub.use().getOrCreateAndWait(accountId, 'private'),
  applyDisplayName: (convo, displayName, profileUpdatedAtSeconds) =>
    new VessaDisplayNameOnlyPrivate({
      convo,
      displayName,
      profileUpdatedAtSeconds,
    }).applyChangesIfNeeded(),
});
