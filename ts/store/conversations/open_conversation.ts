import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { ConvoHub } from '../../messaging/conversations/registry';
import { flushUIRefresh } from '../../messaging/conversations/ui_refresh';
import { destroyExpiredMessages } from '../../messaging/disappearing/expiry_timer';
import { log } from '../../util/logger';
import { dispatch, getState } from '../page_store';
import { getZeltoTab } from '../section/selectors';
import { sectionActions } from '../section/slice';
import { getMessages, type MessageWindow } from './load_window';
import {
  markConversationInitialLoadingInProgress,
  openConversationExternal,
  openConversationToSpecificMessage as showJump,
} from './slice';

let newestOpening: { conversationKey: string } | undefined;

/** Returns the conversation that was selected, but is still loading. */
export const getOpening = () => newestOpening;

/** Opens a conversation at its first unread message, or else at its end. */
export async function openConversationWithMessages(chosenKey: string): Promise<void> {
  const conversationKey = findChatId(chosenKey);
  const load = async () => {
    if (Storage.getBoolOr(SettingsKey.showOnboardingAccountJustCreated, true)) {
      await Storage.put(SettingsKey.showOnboardingAccountJustCreated, false).catch(logUnsaved);
    }
    await forgetMark(conversationKey);
    // Expired messages are rare, so load the messages without waiting until the expired ones are deleted. If
    // the result contains one, wait and load the messages again.
    const destroying = destroyExpiredMessages();
    const window = await getMessages(conversationKey);
    if (!window.messagesProps.some(({ propsForMessage }) => propsForMessage.isExpired)) {
      return window;
    }
    await destroying;
    return getMessages(conversationKey);
  };
  await openUnlessReplaced(conversationKey, load, window => {
    dispatch(openConversationExternal({ conversationKey, ...nameParts(window) }));
    dispatch(sectionActions.resetRightOverlayMode());
  });
}

export async function openConversationToSpecificMessage({
  conversationKey: chosenKey,
  messageIdToNavigateTo,
  shouldHighlightMessage,
}: {
  conversationKey: string;
  messageIdToNavigateTo: string;
  shouldHighlightMessage: boolean;
}): Promise<void> {
  const conversationKey = findChatId(chosenKey);
  const load = async () => {
    await forgetMark(conversationKey);
    return getMessages(conversationKey, messageIdToNavigateTo);
  };
  await openUnlessReplaced(conversationKey, load, window => {
    const target = { conversationKey, messageIdToNavigateTo, shouldHighlightMessage };
    dispatch(showJump({ ...target, ...nameParts(window) }));
  });
}

/** Shows the first messages of a new community when they have arrived, and ends its loading state. */
export async function endFirstFetch(conversationKey: string): Promise<void> {
  const { conversationLookup, selectedConversation } = getState()?.conversations ?? {};
  if (!conversationLookup?.get(conversationKey)?.isInitialFetchingInProgress) return;
  if (selectedConversation === conversationKey) await loadOpenConversation(conversationKey);
  dispatch(
    markConversationInitialLoadingInProgress({
      conversationKey,
      isInitialFetchingInProgress: false,
    }),
  );
}

/**
 * Loads the messages of the open conversation again. A small window that shows the list of chats goes on
 * showing it.
 */
export async function loadOpenConversation(conversationKey: string): Promise<void> {
  const opening = newestOpening;
  const window = await getMessages(conversationKey);
  const isStillOpen = getState()?.conversations.selectedConversation === conversationKey;
  // Stop if the user has opened another conversation meanwhile.
  if (opening !== newestOpening || !isStillOpen) return;
  dispatch(openConversationExternal({ conversationKey, ...nameParts(window) }));
}

/** Returns the id of the chat. A person's account id and their blinded ids lead to the same chat. */
const findChatId = (id: string) => ConvoHub.use().findChat(id)?.id ?? id;

/**
 * Shows the conversation after loading, unless another one was selected meanwhile. Otherwise a slow chat
 * could replace the one in which the user is already writing.
 */
async function openUnlessReplaced(
  conversationKey: string,
  load: () => Promise<MessageWindow>,
  show: (window: MessageWindow) => void,
): Promise<void> {
  const opening = { conversationKey };
  newestOpening = opening;
  // Send pending changes to the store first, for example the name of a new group.
  flushUIRefresh();
  try {
    const window = await load();
    // The conversation may have been removed meanwhile, for example because another device has left the group.
    const state = getState();
    const isThere = state?.conversations.conversationLookup.get(conversationKey) !== undefined;
    if (newestOpening !== opening || !isThere) return;
    show(window);
    // If the user has opened another section meanwhile, a small window goes on showing its list.
    if (getZeltoTab(state) === 'chats') dispatch(sectionActions.setIsMainInFront(true));
  } finally {
    if (newestOpening === opening) newestOpening = undefined;
  }
}

/** Removes the "unread" mark that the user has set manually. */
async function forgetMark(conversationKey: string): Promise<void> {
  const convo = ConvoHub.use().get(conversationKey);
  if (convo?.isMarkedUnread()) await convo.markAsUnread(false).catch(logUnsaved);
}

/** A chat can be opened even if nothing can be saved, for example on a full disk. */
const logUnsaved = (error: unknown) =>
  log.warn('saving that a conversation was opened failed:', error);

function nameParts({ messagesProps, quotedMessagesProps, ...ends }: MessageWindow) {
  return { initialMessages: messagesProps, initialQuotes: quotedMessagesProps, ...ends };
}
