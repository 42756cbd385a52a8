/*
 * Holds the Redux state of the conversations and of the one open chat, with the actions that
 * change it. Opening a chat or jumping to a message puts a new window of messages in place, and
 * pages are then joined to it as the two fetch thunks finish. `pageRequestId` ties a page to the
 * window for which it was requested, so that a late page can't end up in another window. Changes
 * to the messages themselves are left to the functions of `message_window`, while the reducers
 * here decide whether they apply to the open chat.
 */
import { createSlice, isAnyOf, type PayloadAction } from '@reduxjs/toolkit';
import pick from 'lodash/pick.js';
import {
  CONVERSATION_PRIORITIES,
  type ConversationModelProps,
} from '../../shared/conversation_records';
import type { MessagesGone } from '../../shared/events';
import type { MessageModelProps, QuotedMessageDraft } from '../../shared/message_records';
import { fetchBottomMessagesForConversation, fetchTopMessagesForConversation } from './fetch_page';
import {
  addQuoted,
  applyMessages,
  joinPage,
  keepMessages,
  removeAllMessages,
  removeMessage,
} from './message_window';
import {
  type ConversationsSliceState,
  getEmptyConversationState,
  type MentionMember,
  type ReactionBarTriggerPosition,
} from './state';

/**
 * The window with which a chat opens, loaded before the action is dispatched. Ids that are missing
 * become null in `describeWindow`.
 */
interface OpenedWindow {
  conversationKey: string;
  initialMessages: MessageModelProps[];
  initialQuotes: MessageModelProps[];
  firstUnreadMessageId?: string | null;
  oldestMessageId?: string | null;
  mostRecentMessageId?: string | null;
}

interface JumpTarget extends OpenedWindow {
  messageIdToNavigateTo: string;
  shouldHighlightMessage: boolean;
  shouldFocusMessage?: boolean;
}

/**
 * About as many messages as fit on the screen. If a chat opens further away from its newest message, it shows
 * the button for jumping there.
 */
const FEW_MESSAGES = 10;

/**
 * The reducers work on an Immer draft, so each path either changes `state` or returns a new one,
 * not both. The conversation lookup is replaced by the result of `with` or `without`, so that
 * result has to be assigned back.
 */
export const conversationsSlice = createSlice({
  name: 'conversations',
  initialState: getEmptyConversationState(),
  reducers: {
    conversationsAdded(state, { payload }: PayloadAction<ConversationModelProps[]>) {
      state.conversationLookup = state.conversationLookup.with(payload);
    },
    // Takes only conversations that are already known, so a late update can't bring back one that
    // was removed. New ones have to come through `conversationsAdded`.
    conversationsChanged(state, { payload }: PayloadAction<ConversationModelProps[]>) {
      const lookup = state.conversationLookup;
      const changed = payload.filter(({ id }) => lookup.get(id));
      if (changed.length === 0) return;
      // The loading flag is taken from the lookup and not from the payload, so an update that
      // arrives during the first load doesn't end or start the loading state.
      state.conversationLookup = lookup.with(
        changed.map(one => ({
          ...one,
          isInitialFetchingInProgress: lookup.get(one.id)?.isInitialFetchingInProgress,
        })),
      );
    },
    conversationsRemoved(state, { payload }: PayloadAction<string[]>) {
      const left = state.conversationLookup.without(payload);
      // Even Note to Self was removed, so the account was deleted.
      if (left.size === 0) return getEmptyConversationState();
      state.conversationLookup = left;
      if (payload.includes(state.selectedConversation ?? '')) closeChat(state);
    },
    // Unlike `conversationsRemoved`, this leaves the conversation in the lookup and only closes it
    // if it is open.
    chatDeleted(state, { payload }: PayloadAction<string>) {
      if (payload === state.selectedConversation) closeChat(state);
    },
    markConversationInitialLoadingInProgress(
      state,
      { payload }: PayloadAction<{ conversationKey: string; isInitialFetchingInProgress: boolean }>,
    ) {
      const { conversationKey, isInitialFetchingInProgress } = payload;
      const known = state.conversationLookup.get(conversationKey);
      // Without this check, an unknown key would add an entry that consists of nothing but the
      // flag.
      if (!known) return;
      state.conversationLookup = state.conversationLookup.with([
        { ...known, isInitialFetchingInProgress },
      ]);
    },

    messagesChanged(state, { payload }: PayloadAction<MessageModelProps[]>) {
      applyMessages(state, payload);
    },
    /** Drops all loaded messages except those with these ids. */
    farMessagesDropped(state, { payload }: PayloadAction<string[]>) {
      keepMessages(state, payload);
    },
    // Without `messageIds`, all messages of the conversation are gone. A reply to a message that
    // is gone is dropped for any conversation, open or not, so this happens before the check for
    // the open chat.
    messagesGone(state, { payload }: PayloadAction<MessagesGone>) {
      const { conversationId, messageIds, areMarked } = payload;
      const reply = state.quotedMessageByConversation[conversationId];
      if (reply && (!messageIds || messageIds.includes(reply.id))) {
        delete state.quotedMessageByConversation[conversationId];
      }
      // The window belongs to the open chat, so messages of others aren't in it. Messages that are
      // only marked stay loaded.
      if (conversationId !== state.selectedConversation || areMarked) return;
      if (messageIds) for (const id of messageIds) removeMessage(state, id);
      else removeAllMessages(state);
    },
    /**
     * Two chats with the same person were merged. If the old chat is open, opens the merged chat instead.
     * Other code loads its messages.
     */
    chatMerged(state, { payload: { from, to } }: PayloadAction<{ from: string; to: string }>) {
      // Moves the reply draft to the merged chat. `replies` is spread last, so a draft that
      // already exists there wins: if the old chat has draft A and the merged one has B, B stays
      // and A is dropped.
      const { [from]: reply, ...replies } = state.quotedMessageByConversation;
      if (reply)
        state.quotedMessageByConversation = { [to]: { ...reply, convoId: to }, ...replies };
      if (state.selectedConversation === from) state.selectedConversation = to;
    },
    /** Shows the line "Unread messages" above this one, unless it is already shown further up. */
    unreadMessagesBegun(state, { payload }: PayloadAction<string>) {
      state.firstUnreadMessageId ??= payload;
    },
    // Ignored for other chats, since the loaded messages and the unread line belong to the open
    // one.
    markConversationFullyRead(state, { payload }: PayloadAction<string>) {
      if (payload !== state.selectedConversation) return;
      for (const { propsForMessage } of state.messages) {
        if (propsForMessage.isUnread) propsForMessage.isUnread = false;
      }
      // With null here, `unreadMessagesBegun` can set the line again for the next unread message.
      state.firstUnreadMessageId = null;
      state.shouldHighlightMessage = false;
      const convo = state.conversationLookup.get(payload);
      // The database reports it half a second later. The list would show the open chat as unread until then.
      if (convo?.unreadCount) {
        state.conversationLookup = state.conversationLookup.with([{ ...convo, unreadCount: 0 }]);
      }
    },
    pushQuotedMessageDetails(state, { payload }: PayloadAction<MessageModelProps>) {
      // Quoted messages are looked up separately and can arrive after the user has moved to
      // another chat. They must not be added to that chat's window.
      if (payload.propsForMessage.convoId === state.selectedConversation) addQuoted(state, payload);
    },

    // Builds a fresh state, so the selection, the panel and the search for a page of the previous
    // chat end without being listed here. Only the lookup, the reply drafts, the counter and the
    // values kept for a reopened chat are carried over.
    openConversationExternal(state, { payload }: PayloadAction<OpenedWindow>) {
      const { conversationLookup, quotedMessageByConversation } = state;
      const { conversationKey, initialMessages, firstUnreadMessageId, mostRecentMessageId } =
        payload;
      const isReopened = conversationKey === state.selectedConversation;
      // Only the first ten messages are checked, so the result depends on the order of the
      // payload. With 25 messages and an unread one, the button is hidden if the newest is at
      // index 3 and shown if it is at index 14 or not loaded. With ten messages or fewer it is
      // hidden in any case.
      const showsNewest = initialMessages
        .slice(0, FEW_MESSAGES)
        .some(message => message.propsForMessage.id === mostRecentMessageId);
      return {
        ...getEmptyConversationState(),
        ...describeWindow(payload),
        openings: state.openings + 1,
        conversationLookup,
        quotedMessageByConversation,
        // Keep these values if the same conversation is opened again, because its composer and its list of
        // members are not set up again.
        ...(isReopened && pick(state, 'mentionMembers', 'isCompositionTextAreaFocused')),
        showScrollButton:
          Boolean(firstUnreadMessageId) && initialMessages.length > FEW_MESSAGES && !showsNewest,
      };
    },
    // Changes the state in place, so whatever isn't named here stays as it was, such as an open
    // panel or the members for mentions.
    openConversationToSpecificMessage(state, { payload }: PayloadAction<JumpTarget>) {
      // End the selection of the previous chat, or "Delete" would still apply to its messages.
      if (state.selectedConversation !== payload.conversationKey) state.selectedMessageIds = [];
      // The request for a page has to be cleared by hand, because the state isn't built anew.
      // Otherwise a page that was requested for the old window would be joined to this one and
      // could leave a gap. The button is hidden only if the target is the newest message or
      // nothing was loaded.
      Object.assign(state, describeWindow(payload), {
        openings: state.openings + 1,
        showScrollButton:
          payload.initialMessages.length > 0 &&
          payload.messageIdToNavigateTo !== payload.mostRecentMessageId,
        animateQuotedMessageId: payload.messageIdToNavigateTo,
        shouldHighlightMessage: payload.shouldHighlightMessage,
        shouldFocusMessage: payload.shouldFocusMessage ?? false,
        areMoreMessagesBeingFetched: false,
        pageRequestId: null,
      });
    },
    resetConversationExternal(state) {
      // `openings` must survive closing. If it went back to 0, the next opening could give the
      // timeline a number that it has already seen, and it might not move.
      const kept = pick(state, 'conversationLookup', 'quotedMessageByConversation', 'openings');
      return { ...getEmptyConversationState(), ...kept };
    },

    // A draft is stored under its own conversation, which need not be the open one. Calling this
    // without a draft removes the reply of the open conversation, and does nothing if none is
    // open.
    quoteMessage(state, { payload }: PayloadAction<QuotedMessageDraft | undefined>) {
      const conversationId = payload?.convoId ?? state.selectedConversation;
      if (!conversationId) return;
      if (payload) state.quotedMessageByConversation[conversationId] = payload;
      else delete state.quotedMessageByConversation[conversationId];
    },
    removeQuotedMessage(state, { payload }: PayloadAction<string>) {
      delete state.quotedMessageByConversation[payload];
    },
    updateMentionsMembers(state, { payload }: PayloadAction<MentionMember[]>) {
      state.mentionMembers = payload;
    },
    setIsCompositionTextAreaFocused(state, { payload }: PayloadAction<boolean>) {
      state.isCompositionTextAreaFocused = payload;
    },
    showMessageInfoView(state, { payload }: PayloadAction<string>) {
      state.messageInfoId = payload;
      state.showRightPanel = false;
    },
    removeMessageInfoId(state) {
      state.messageInfoId = undefined;
    },
    openRightPanel(state) {
      // Does nothing if no chat is open or if the open one isn't in the lookup, so the panel can't
      // appear without a conversation to show.
      if (state.conversationLookup.get(state.selectedConversation)) state.showRightPanel = true;
    },
    closeRightPanel(state) {
      state.showRightPanel = false;
    },
    // Compares the lengths to find out what to do. With a and b selected, toggling b leaves one
    // id, so b is deselected. Toggling c leaves both, so c is added at the end.
    toggleSelectedMessageId(state, { payload }: PayloadAction<string>) {
      const others = state.selectedMessageIds.filter(id => id !== payload);
      const wasSelected = others.length < state.selectedMessageIds.length;
      state.selectedMessageIds = wasSelected ? others : [...others, payload];
    },
    resetSelectedMessageIds(state) {
      state.selectedMessageIds = [];
    },
    setFocusedMessageId(state, { payload }: PayloadAction<string | null>) {
      state.focusedMessageId = payload;
    },
    setInteractableMessageId(state, { payload }: PayloadAction<string | null>) {
      state.interactableMessageId = payload;
    },
    setReactionBarTriggerPosition(
      state,
      { payload }: PayloadAction<ReactionBarTriggerPosition | null>,
    ) {
      state.reactionBarTriggerPosition = payload;
    },
    showScrollToBottomButton(state, { payload }: PayloadAction<boolean>) {
      state.showScrollButton = payload;
    },
    // An id starts the flash and undefined ends it, so the highlight flag always agrees with the
    // id after this action.
    quotedMessageToAnimate(state, { payload }: PayloadAction<string | undefined>) {
      state.animateQuotedMessageId = payload;
      state.shouldHighlightMessage = Boolean(payload);
    },
    setNextMessageToPlayId(state, { payload }: PayloadAction<string | undefined>) {
      state.nextMessageToPlayId = payload;
    },
  },
  // Both directions share one request id and one flag, so the latest request replaces an earlier
  // one, even if that went the other way.
  extraReducers: builder => {
    const top = fetchTopMessagesForConversation;
    const bottom = fetchBottomMessagesForConversation;
    builder
      .addMatcher(isAnyOf(top.pending, bottom.pending), (state, { meta }) => {
        state.areMoreMessagesBeingFetched = true;
        state.pageRequestId = meta.requestId;
      })
      .addMatcher(isAnyOf(top.fulfilled, bottom.fulfilled), (state, { meta, payload }) => {
        // `endFetch` comes first, as it decides whether the page still belongs to the window. The
        // ids to keep were chosen when the page was requested and are read from the argument of
        // that request.
        if (endFetch(state, meta.requestId)) joinPage(state, payload, meta.arg.messageIdsToKeep);
      })
      .addMatcher(isAnyOf(top.rejected, bottom.rejected), (state, { meta }) => {
        // A failed request leaves the messages as they are and clears the flag, so that a page can
        // be requested again. The result isn't needed, as there is nothing to join.
        endFetch(state, meta.requestId);
      });
  },
});

export const {
  chatDeleted,
  chatMerged,
  closeRightPanel,
  conversationsAdded,
  conversationsChanged,
  conversationsRemoved,
  farMessagesDropped,
  markConversationFullyRead,
  markConversationInitialLoadingInProgress,
  messagesChanged,
  messagesGone,
  openConversationExternal,
  openConversationToSpecificMessage,
  openRightPanel,
  pushQuotedMessageDetails,
  quotedMessageToAnimate,
  quoteMessage,
  removeMessageInfoId,
  removeQuotedMessage,
  resetConversationExternal,
  resetSelectedMessageIds,
  setFocusedMessageId,
  setInteractableMessageId,
  setIsCompositionTextAreaFocused,
  setNextMessageToPlayId,
  setReactionBarTriggerPosition,
  showMessageInfoView,
  showScrollToBottomButton,
  toggleSelectedMessageId,
  unreadMessagesBegun,
  updateMentionsMembers,
} = conversationsSlice.actions;

/**
 * Closes the chat and the panel beside it. An open panel would cover the message to which the user jumps
 * next.
 */
function closeChat(state: ConversationsSliceState): void {
  state.selectedConversation = undefined;
  state.showRightPanel = false;
}

/**
 * Marks the request for a page of messages as ended. Returns false if the page must be ignored, because a
 * newer request was started or another chat was opened.
 */
function endFetch(state: ConversationsSliceState, requestId: string): boolean {
  // If request A is followed by B, the stored id is B. When A ends, this returns false and the
  // flag stays set, since B is still running. After an opening the id is null, which matches no
  // request.
  if (state.pageRequestId !== requestId) return false;
  state.areMoreMessagesBeingFetched = false;
  state.pageRequestId = null;
  return true;
}

/**
 * Returns true for a chat with one person if the chat list hides it. Returns false for Note to Self, which
 * can be open while it is hidden.
 */
export function isHiddenChat({ isPrivate, isMe, priority }: ConversationModelProps): boolean {
  // A missing priority counts as the default, so such a chat is shown. Only values below the
  // default hide it.
  const isHidden = (priority ?? CONVERSATION_PRIORITIES.default) < CONVERSATION_PRIORITIES.default;
  return Boolean(isPrivate) && !isMe && isHidden;
}

/**
 * The fields that both ways of opening a chat must replace together. The messages, their quotes
 * and the ids of both ends describe the same window, so changing only some of them would make
 * paging stop too early or go on past the end.
 */
function describeWindow(opened: OpenedWindow) {
  return {
    selectedConversation: opened.conversationKey,
    messages: opened.initialMessages,
    quotedMessages: opened.initialQuotes,
    firstUnreadMessageId: opened.firstUnreadMessageId ?? null,
    oldestMessageId: opened.oldestMessageId ?? null,
    mostRecentMessageId: opened.mostRecentMessageId ?? null,
  };
}
