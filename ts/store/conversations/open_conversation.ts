import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { ConvoHub } from '../../messaging/conversations/registry';
import { flushUIRefresh } from '../../messaging/conversations/ui_refresh';
import { destroyExpiredMessages } from '../../messaging/disappearing/expiry_timer';
import { tell } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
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

/** A conversation that the user has chosen, but that is not shown yet. */
export interface Opening {
  /** Undefined while the conversation is being created. */
  conversationKey?: string;
  /** Resolves to the id, or to undefined if the conversation could not be created. */
  id: Promise<string | undefined>;
  /** Only while the conversation is being created: returns false if the user is doing something else. */
  isAwaited?: () => boolean;
}

let newestOpening: Opening | undefined;

export const getOpening = () => newestOpening;

/**
 * Creates a conversation and opens it. If the user is doing something else by then, a notice offers to open it.
 * `create` resolves to the id, or to undefined if it has failed. Returns true if the conversation was created.
 */
export async function openWhenCreated(
  create: () => Promise<string | undefined>,
  isAwaited: () => boolean,
): Promise<boolean> {
  const creating = create().then(id => {
    // What the user has typed meanwhile needs the new conversation in the store.
    flushUIRefresh();
    return id;
  });
  const opening: Opening = { id: creating.catch(() => undefined), isAwaited };
  newestOpening = opening;
  try {
    const id = await creating;
    if (!id) return false;
    opening.conversationKey = id;
    if (newestOpening === opening && isAwaited()) await openConversationWithMessages(id);
    else {
      const name = ConvoHub.use().get(id)?.getNicknameOrRealUsernameOrPlaceholder();
      ToastUtils.pushChatIsReady(id, name);
    }
    return true;
  } finally {
    if (newestOpening === opening) newestOpening = undefined;
  }
}

/** Opens a conversation at its first unread message, or else at its end. */
export async function openConversationWithMessages(chosenKey: string): Promise<void> {
  const conversationKey = findChatId(chosenKey);
  const isOpen = getState()?.conversations.selectedConversation === conversationKey;
  if (isOpen) leaveField();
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
  if (isOpen) tell('openChatChosen');
}

export async function openConversationToSpecificMessage({
  conversationKey: chosenKey,
  messageIdToNavigateTo,
  shouldHighlightMessage,
  shouldFocusMessage,
}: {
  conversationKey: string;
  messageIdToNavigateTo: string;
  shouldHighlightMessage: boolean;
  /** Set it if the user has pressed a key, not the mouse. */
  shouldFocusMessage?: boolean;
}): Promise<void> {
  const conversationKey = findChatId(chosenKey);
  const load = async () => {
    await forgetMark(conversationKey);
    return getMessages(conversationKey, messageIdToNavigateTo);
  };
  await openUnlessReplaced(conversationKey, load, window => {
    const target = { conversationKey, messageIdToNavigateTo };
    const marks = { shouldHighlightMessage, shouldFocusMessage };
    dispatch(showJump({ ...target, ...marks, ...nameParts(window) }));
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
  const opening = { conversationKey, id: Promise.resolve(conversationKey) };
  newestOpening = opening;
  if (getState()?.conversations.selectedConversation !== conversationKey) leaveField();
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

/**
 * Takes the focus from a text field outside the chat, such as the search: what the user types now is meant for the
 * chosen chat. In a dialog, they may be in the middle of a text.
 */
export function leaveField(): void {
  const { conversations, modals } = getState() ?? {};
  if (conversations?.isCompositionTextAreaFocused || modals?.modalStack.length) return;
  const focused = globalThis.document?.activeElement;
  if (focused?.matches('input, textarea')) (focused as HTMLElement).blur();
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
