import type { MessageModelProps, QuotedMessageDraft } from '../../shared/message_records';
import { type ConversationLookup, NO_CONVERSATIONS } from './lookup';

export interface MentionMember {
  id: string;
  display: string;
}

export interface ReactionBarTriggerPosition {
  x: number;
  y: number;
  height: number;
  width: number;
  offsetX: number;
}

/** Everything except the first two fields describes the open conversation. */
export interface ConversationsSliceState {
  conversationLookup: ConversationLookup;
  /** For each conversation, the message to which the user is writing a reply. */
  quotedMessageByConversation: Record<string, QuotedMessageDraft>;

  selectedConversation: string | undefined;
  /**
   * Increases each time the user opens a conversation or jumps to a message, so that the timeline moves
   * there.
   */
  openings: number;
  /** The loaded messages: a range of the conversation without gaps, not sorted. */
  messages: MessageModelProps[];
  /** The messages that are quoted by loaded messages. A quote refers to its message by the timestamp. */
  quotedMessages: MessageModelProps[];
  /** The first unread message at the time when the conversation was opened. */
  firstUnreadMessageId: string | null;
  /** The first and the last message of the whole conversation. If one isn't loaded, there are more pages. */
  oldestMessageId: string | null;
  mostRecentMessageId: string | null;
  areMoreMessagesBeingFetched: boolean;
  /** The request for the next page. Pages of older requests are ignored. */
  pageRequestId: string | null;
  /** True if the user has scrolled up. While this is true, new messages aren't added to the loaded ones. */
  showScrollButton: boolean;

  /** The message that flashes after a jump to it. */
  animateQuotedMessageId: string | undefined;
  shouldHighlightMessage: boolean;
  /** True if the user has jumped to the message with the keyboard. */
  shouldFocusMessage: boolean;
  selectedMessageIds: string[];
  messageInfoId: string | undefined;
  showRightPanel: boolean;
  mentionMembers: MentionMember[];
  /** The next voice message, which is played automatically. */
  nextMessageToPlayId: string | undefined;
  focusedMessageId: string | null;
  /** The message whose action buttons are shown. */
  interactableMessageId: string | null;
  reactionBarTriggerPosition: ReactionBarTriggerPosition | null;
  isCompositionTextAreaFocused: boolean;
}

export function getEmptyConversationState(): ConversationsSliceState {
  return {
    conversationLookup: NO_CONVERSATIONS,
    quotedMessageByConversation: {},
    selectedConversation: undefined,
    openings: 0,
    messages: [],
    quotedMessages: [],
    firstUnreadMessageId: null,
    oldestMessageId: null,
    mostRecentMessageId: null,
    areMoreMessagesBeingFetched: false,
    pageRequestId: null,
    showScrollButton: false,
    animateQuotedMessageId: undefined,
    shouldHighlightMessage: false,
    shouldFocusMessage: false,
    selectedMessageIds: [],
    messageInfoId: undefined,
    showRightPanel: false,
    mentionMembers: [],
    nextMessageToPlayId: undefined,
    focusedMessageId: null,
    interactableMessageId: null,
    reactionBarTriggerPosition: null,
    isCompositionTextAreaFocused: false,
  };
}
