/** Updates the store when lower layers report events: each event is turned into Redux actions. */
import { SettingsKey } from '../data/settings_key';
import { Storage } from '../data/storage';
import { handleShowRecoveryPhrasePrompt } from '../messaging/conversations/recovery_phrase_prompt';
import { ConvoHub } from '../messaging/conversations/registry';
import { type EventName, listen, type PageEvents } from '../shared/events';
import { log } from '../util/logger';
import { callSlice, endCall, setFullScreenCall } from './calls/slice';
import { readRoomInfos } from './communities/room_info';
import { fetchBottomMessagesForConversation } from './conversations/fetch_page';
import { getLeftPaneConversationIdsCount } from './conversations/list';
import {
  endFirstFetch,
  leaveField,
  loadOpenConversation,
  openConversationToSpecificMessage,
  openConversationWithMessages,
} from './conversations/open_conversation';
import {
  chatDeleted,
  chatMerged,
  conversationsAdded,
  conversationsChanged,
  conversationsRemoved,
  markConversationFullyRead,
  messagesChanged,
  messagesGone,
  pushQuotedMessageDetails,
} from './conversations/slice';
import { openModal, uncoverChat } from './dialogs/slice';
import { readLoadedGroups } from './groups/slice';
import { refreshUserGroupsSlice } from './groups/user_groups';
import { updateIsOnline, updateOnionPaths } from './network/onion_paths';
import { getZeltoTab } from './section/selectors';
import { sectionActions } from './section/slice';
import { removeAllStagedAttachments } from './staged_attachments/remove';
import type { InboxDispatch } from './store';
import { userChanged } from './user/slice';

type Action = Parameters<InboxDispatch>[0];
/**
 * An entry is optional, because some events need more than an action and are handled in
 * `listenToEvents`. It may return one action or a list.
 */
type Listeners = { [Name in EventName]?: (event: PageEvents[Name]) => Action | Action[] };

/**
 * An action creator can stand here directly if its payload is the event itself. The others
 * translate the event first.
 */
const ACTIONS: Listeners = {
  conversationsAdded,
  conversationsChanged,
  chatDeleted,
  chatMerged,
  conversationsRemoved,
  conversationRead: markConversationFullyRead,
  messagesChanged,
  messagesGone,
  quotedMessageLoaded: pushQuotedMessageDetails,
  groupsChanged: readLoadedGroups,
  roomsChanged: readRoomInfos,
  userChanged,
  userGroupsChanged: refreshUserGroupsSlice,
  // One event updates two values, so it becomes two actions, dispatched in this order.
  networkStatusChanged: ({ isOnline, onionPaths }) => [
    updateIsOnline(isOnline),
    updateOnionPaths(onionPaths),
  ],
  dialogToOpen: openModal,
  callChanged: changeCall,
};

function changeCall(event: PageEvents['callChanged']): Action | Action[] {
  // Leave full screen first, because `endCall` doesn't.
  if (event.change === 'endCall') return [setFullScreenCall(false), endCall(event.goodbye)];
  // For the remaining changes, the event's `change` is the name of a reducer in the call slice,
  // and the pubkey is all that it gets.
  return callSlice.actions[event.change]({ pubkey: event.pubkey });
}

/**
 * Call this once for a page. The functions that would stop the listeners are not kept, so a second
 * call would dispatch everything twice.
 */
export function listenToEvents(dispatch: InboxDispatch): void {
  for (const [name, act] of Object.entries(ACTIONS)) {
    listen(name as EventName, event => {
      // `flat` treats a single action and a list alike: [a] stays [a], and [[a, b]] becomes [a,
      // b].
      for (const action of [act(event as never)].flat()) dispatch(action);
    });
  }
  // This handler is called directly with the event; its result is not dispatched.
  listen('firstMessagesLoaded', endFirstFetch);
  listen('conversationToOpen', ({ conversationId: conversationKey, messageId }) => {
    // The conversation may have been deleted since its notification was shown.
    if (!ConvoHub.use().get(conversationKey)) return;
    // A thunk is used here for its `getState`, which gives the section at the moment of the event.
    dispatch((_, getState) => {
      // In a small window, choosing the section again would hide the open chat for a moment, and the text
      // field would lose the focus.
      if (getZeltoTab(getState()) !== 'chats') dispatch(sectionActions.setZeltoTab('chats'));
    });
    // A call in full screen or an open dialog would cover the chat, so both make way before it
    // opens.
    dispatch(setFullScreenCall(false));
    dispatch(uncoverChat());
    leaveField();
    // Without a message, the chat simply opens. With one, it opens at that message and highlights
    // it. Neither is awaited, so the listener returns at once.
    if (!messageId) return void openConversationWithMessages(conversationKey);
    const target = { messageIdToNavigateTo: messageId, shouldHighlightMessage: true };
    void openConversationToSpecificMessage({ conversationKey, ...target });
  });
  listen('conversationsAdded', () => {
    dispatch((_, getState) => {
      // Counted when the event arrives, so that the reminder depends on the current number of
      // conversations. A failure is only logged, because the new conversations don't depend on it.
      const count = getLeftPaneConversationIdsCount(getState());
      handleShowRecoveryPhrasePrompt(count).catch(error => {
        log.warn('could not update the reminder of the recovery password', error);
      });
    });
  });
  listen('chatMerged', ({ to }) => {
    dispatch((_, getState) => {
      // Load again only if the merged chat is the selected one; another chat on the screen is left
      // alone.
      if (getState().conversations.selectedConversation === to) void loadOpenConversation(to);
    });
  });
  // If all loaded messages were deleted at once, load those that are left.
  listen('messagesGone', ({ conversationId: conversationKey, messageIds }) => {
    dispatch((_, getState) => {
      // If three messages are loaded and two are deleted, one is left and nothing is fetched. If
      // all three go, the length is 0 and the fetch below fills the screen again. An event without
      // message ids is ignored here.
      if (!messageIds || getState().conversations.messages.length > 0) return;
      const page = { oldBottomMessageId: messageIds[0], messageIdsToKeep: [] };
      void dispatch(fetchBottomMessagesForConversation({ conversationKey, ...page }));
    });
  });
  // `ACTIONS` has an entry for this event as well, so a deleted chat leads to both its Redux
  // action and the removal of its staged attachments.
  listen('chatDeleted', removeAllStagedAttachments);
  // If the user has hidden the banner of message requests, show it again when a new request arrives.
  listen('messageRequestArrived', () => {
    // A setting that was never stored counts as not hidden, so nothing is written in that case.
    const isHidden = Storage.getBoolOr(SettingsKey.hideMessageRequests, false);
    if (isHidden) void Storage.put(SettingsKey.hideMessageRequests, false);
  });
}
