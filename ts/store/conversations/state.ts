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

/** All but the lookup and the replies is about the open conversation. */
export interface ConversationsSliceState {
  conversationLookup: ConversationLookup;
  /** what each conversation's composer answers to */
  quotedMessageByConversation: Record<string, QuotedMessageDraft>;

  selectedConversation: string | undefined;
  /** counts up when other messages take the place of those shown, and a new place in them is shown */
  openings: number;
  /** a part of the history without gaps, in no order */
  messages: MessageModelProps[];
  /** found by the time at which they were sent */
  quotedMessages: MessageModelProps[];
  /** as it was when the conversation was opened */
  firstUnreadMessageId: string | null;
  /** The first and the last of the whole conversation. While one is not loaded, there is more to load. */
  oldestMessageId: string | null;
  mostRecentMessageId: string | null;
  areMoreMessagesBeingFetched: boolean;
  /** A page of messages counts only for the messages it was fetched for. */
  pageRequestId: string | null;
  /** while it is there, nothing joins the messages at their end */
  showScrollButton: boolean;

  /** flashes after a jump to it */
  animateQuotedMessageId: string | undefined;
  shouldHighlightMessage: boolean;
  selectedMessageIds: string[];
  messageInfoId: string | undefined;
  showRightPanel: boolean;
  mentionMembers: MentionMember[];
  /** the next voice message, which plays by itself */
  nextMessageToPlayId: string | undefined;
  focusedMessageId: string | null;
  /** whose actions are shown */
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
