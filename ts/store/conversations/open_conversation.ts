/** Shows a conversation, where its reading stopped or at one message. */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { ConvoHub } from '../../messaging/conversations/registry';
import { flushUIRefresh } from '../../messaging/conversations/ui_refresh';
import { destroyExpiredMessages } from '../../messaging/disappearing/expiry_timer';
import { dispatch, getState } from '../page_store';
import { sectionActions } from '../section/slice';
import { getMessages, type MessageWindow } from './load_window';
import {
  markConversationInitialLoadingInProgress,
  openConversationExternal,
  openConversationToSpecificMessage as showJump,
} from './slice';

let newestOpening: { conversationKey: string } | undefined;

/** Of a conversation that is chosen, but not shown yet. */
export const getOpening = () => newestOpening;

export async function openConversationWithMessages({
  conversationKey: chosenKey,
  messageId,
}: {
  conversationKey: string;
  /** where it opens; else at the first unread message */
  messageId: string | null;
}): Promise<void> {
  const conversationKey = findChatId(chosenKey);
  const load = async () => {
    if (Storage.getBoolOr(SettingsKey.showOnboardingAccountJustCreated, true)) {
      await Storage.put(SettingsKey.showOnboardingAccountJustCreated, false);
    }
    await forgetMark(conversationKey);
    // rarely is there anything to wait for
    const destroying = destroyExpiredMessages();
    const window = await getMessages({ conversationKey, messageId });
    if (!window.messagesProps.some(({ propsForMessage }) => propsForMessage.isExpired)) {
      return window;
    }
    await destroying;
    return getMessages({ conversationKey, messageId });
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
    return getMessages({ conversationKey, messageId: messageIdToNavigateTo });
  };
  await openUnlessReplaced(conversationKey, load, window => {
    const target = { conversationKey, messageIdToNavigateTo, shouldHighlightMessage };
    dispatch(showJump({ ...target, ...nameParts(window) }));
  });
}

/** The first messages of a community that was just joined are there. */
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

/** Loads the messages of the open conversation anew. */
export async function loadOpenConversation(conversationKey: string): Promise<void> {
  const opening = newestOpening;
  const window = await getMessages({ conversationKey, messageId: null });
  const isStillOpen = getState()?.conversations.selectedConversation === conversationKey;
  // nobody is brought back who has gone elsewhere meanwhile
  if (opening !== newestOpening || !isStillOpen) return;
  dispatch(openConversationExternal({ conversationKey, ...nameParts(window) }));
}

/** People whom we know from a community have one chat, whichever of their ids leads to it. */
const findChatId = (id: string) => ConvoHub.use().findChat(id)?.id ?? id;

/** Whoever opens two chats in a row must not write into the one that took longer to load. */
async function openUnlessReplaced(
  conversationKey: string,
  load: () => Promise<MessageWindow>,
  show: (window: MessageWindow) => void,
): Promise<void> {
  const opening = { conversationKey };
  newestOpening = opening;
  // a new group or community has just got its name
  flushUIRefresh();
  try {
    const window = await load();
    if (newestOpening === opening) show(window);
  } finally {
    if (newestOpening === opening) newestOpening = undefined;
  }
}

/** The user has looked at a chat that he had marked as unread. */
async function forgetMark(conversationKey: string): Promise<void> {
  const convo = ConvoHub.use().get(conversationKey);
  if (convo?.isMarkedUnread()) await convo.markAsUnread(false);
}

function nameParts({ messagesProps, quotedMessagesProps, ...ends }: MessageWindow) {
  return { initialMessages: messagesProps, initialQuotes: quotedMessagesProps, ...ends };
}
