/*
 * Builds the first state of the store from our profile, the groups, the loaded conversations and
 * the network status, then connects the store to the rest of the program. The asynchronous reads
 * come first, and if one of them fails, no store is created. What follows runs in one synchronous
 * step that ends with the event listeners, the page store and a subscription that passes on the
 * selected conversation.
 */
import { UserUtils } from '../identity/user';
import { setOpenConversationId } from '../messaging/conversations/open_conversation';
import { ConvoHub } from '../messaging/conversations/registry';
import { getNetworkStatus } from '../network/onions/network_status';
import { PubKey } from '../shared/pub_key';
import { UserGroupsWrapperActions } from '../webworker/wrappers/user_groups';
import { NO_CONVERSATIONS } from './conversations/lookup';
import { getEmptyConversationState } from './conversations/state';
import { readLoadedGroups } from './groups/slice';
import { refreshUserGroupsSlice } from './groups/user_groups';
import { listenToEvents } from './listen_to_events';
import { setPageStore } from './page_store';
import { createStore, type InboxStore } from './store';
import { initialUserState } from './user/slice';

/**
 * Creates the store with the current data. Call it once, after loading the conversations and configuration.
 */
export async function startStore(): Promise<InboxStore> {
  const [{ displayName }, groups] = await Promise.all([
    UserUtils.getOurProfile(),
    UserGroupsWrapperActions.getAllGroups(),
  ]);
  // No `await` between reading the data and listening for events, or changes would be missed.
  const conversations = ConvoHub.use().getConversations();
  const { isOnline, onionPaths } = getNetworkStatus();
  // A slice given here replaces its whole initial state, so `conversations` and `user` spread
  // their defaults before the loaded values.
  const store = createStore({
    conversations: {
      ...getEmptyConversationState(),
      conversationLookup: NO_CONVERSATIONS.with(
        conversations.map(convo => convo.getConversationModelProps()),
      ),
    },
    onionPaths: { isOnline, snodePaths: onionPaths },
    user: {
      ...initialUserState,
      ourDisplayNameInProfile: displayName ?? '',
      ourNumber: UserUtils.getOurPubKeyStrFromCache(),
    },
  });
  store.dispatch(refreshUserGroupsSlice(groups));
  store.dispatch(readLoadedGroups(groups.map(group => group.pubkeyHex).filter(PubKey.is03Pubkey)));
  listenToEvents(store.dispatch);
  setPageStore(store);
  // Subscribing doesn't call this function. The id is passed on for the first time after the next
  // dispatch.
  store.subscribe(() => setOpenConversationId(store.getState().conversations.selectedConversation));
  return store;
}
