/** Records of messages, as they are stored and as screens use them. */
import type { AttachmentType, PropsForAttachment, StoredPicture } from './attachment_records';
import type { DisappearingMode } from './config_records';
import type {
  ConversationInteractionStatus,
  ConversationInteractionType,
} from './conversation_records';

/** The values of `unread`. */
export const READ_MESSAGE_STATE = { unread: 1, read: 0 } as const;

export enum MessageDirection {
  outgoing = 'outgoing',
  incoming = 'incoming',
  any = '%',
}

/** Never change the values, because they are stored in the database. */
export enum MessageDeletedType {
  notDeleted = 0,
  deletedGlobally = 1,
  deletedLocally = 2,
}

export type DisappearingMessageType = 'unknown' | Exclude<DisappearingMode, 'off'>;

export interface TimerSetting {
  expirationType: DisappearingMessageType;
  /** In seconds. */
  expireTimer: number;
}
type CallNotificationType = 'missed-call' | 'started-call' | 'answered-a-call';
export type CallMedia = 'audio' | 'video';

export interface MessageQuote {
  /** `sent_at` of the quoted message */
  timestamp: number;
  author: string;
}

export interface LinkPreviewEntry {
  url: string;
  title?: string;
  image?: AttachmentType | null;
  pending?: boolean;
}

export interface ReactionEntry {
  count: number;
  /**
   * The position of the emoji among the message's reactions, which are sorted by when they were first used.
   */
  index: number;
  senders: string[];
  you: boolean;
}

/**
 * The reactions by emoji. The keys come from other users and could also be words such as "constructor", so
 * check them with `Object.hasOwn`.
 */
export type ReactionList = Record<string, ReactionEntry>;

interface TimerUpdate {
  expirationType?: DisappearingMessageType;
  /** in seconds */
  expireTimer: number;
  source: string;
  fromSync?: boolean;
}

/** The change of a group that a notice in its conversation describes. Only one of the fields is set. */
export interface GroupUpdate {
  joined?: string[];
  joinedWithHistory?: string[];
  kicked?: string[];
  promoted?: string[];
  left?: string[];
  name?: string;
  avatarChange?: boolean;
}

export interface InteractionNotification {
  interactionType: ConversationInteractionType;
  interactionStatus: ConversationInteractionStatus;
}

/** A message as it is stored. Times are in milliseconds. Booleans that SQL queries use are 1 and 0. */
export interface MessageAttributes {
  id: string;
  conversationId: string;
  source?: string;
  type?: 'incoming' | 'outgoing';
  direction?: 'incoming' | 'outgoing';
  isPublic?: boolean;

  /**
   * When the message was sent, by the author's clock or, in a community, by the server's. Replies and read
   * receipts identify the message by this time.
   */
  sent_at?: number;
  received_at?: number;
  /**
   * When the swarm received the message, if that was long after `sent_at`, for example because the author was
   * offline. If another device has read the chat only up to an earlier time, this message stays unread.
   */
  arrivedLateAt?: number;
  /**
   * When the community server received the message. In other chats, this is only set if `sent_at` is missing
   * or in the future: it is then the time when the swarm received the message, and the chat is sorted by it.
   */
  serverTimestamp?: number;
  serverId?: number;
  /**
   * The time that the recipients see in our message. It stays the same if we send the message again, so that
   * they recognise the copy.
   */
  signedAt?: number;
  /** used by earlier versions instead of `signedAt`, for posts to communities */
  postSignedAt?: number;
  messageHash?: string;

  unread?: number;
  read_by?: string[];
  sent?: boolean;
  sent_to?: string[];
  sentSync?: boolean;
  synced?: boolean;
  sync?: boolean;
  errors?: string;

  body?: string;
  attachments?: AttachmentType[];
  hasAttachments?: number;
  hasFileAttachments?: number;
  hasVisualMediaAttachments?: number;
  preview?: LinkPreviewEntry[];
  quote?: MessageQuote;
  /** an invitation to a community */
  groupInvitation?: { url: string; name: string };
  reacts?: ReactionList;
  reactsIndex?: number;
  /** When this account has added and removed its reactions, so that no change is applied twice. */
  ownReactionTimes?: number[];
  /** Only set in the temporary message from which the notification of a reaction is made. */
  reaction?: { emoji: string; action: number; [member: string]: unknown };
  flags?: number;

  expirationTimerUpdate?: TimerUpdate;
  dataExtractionNotification?: { type: number };
  group_update?: GroupUpdate;
  callNotificationType?: CallNotificationType;
  callMedia?: CallMedia;
  interactionNotification?: InteractionNotification;
  messageRequestResponse?: Record<string, never>;
  /** true for the placeholder of a message that this version cannot read */
  unsupportedMessage?: boolean;

  isDeleted?: MessageDeletedType;
  expirationType?: DisappearingMessageType;
  /** in seconds */
  expireTimer?: number;
  expirationStartTimestamp?: number;
  expires_at?: number;
}

export type LinkPreviewProps = Omit<LinkPreviewEntry, 'image'> & {
  domain: string;
  image: PropsForAttachment | null;
};

/** The properties of a message for screens. Those without a value are left out. */
export interface PropsForMessage {
  id: string;
  direction: 'incoming' | 'outgoing';
  timestamp: number;
  sender: string;
  convoId: string;
  text?: string;
  isDeleted?: MessageDeletedType;
  messageHash?: string;
  receivedAt?: number;
  serverTimestamp?: number;
  serverId?: number;
  expirationType?: DisappearingMessageType;
  expirationDurationMs?: number;
  expirationTimestamp?: number;
  isTrustedForAttachmentDownload?: boolean;
  isUnread?: boolean;
  isExpired?: boolean;
  previews?: LinkPreviewProps[];
  reacts?: ReactionList;
  quote?: MessageQuote;
  status?: 'sending' | 'sent' | 'read' | 'error';
  attachments?: PropsForAttachment[];
}

export type GroupUpdateChange =
  | { type: 'add'; added: string[]; withHistory: boolean }
  | { type: 'kicked'; kicked: string[] }
  | { type: 'left'; left: string[] }
  | { type: 'promoted'; promoted: string[] }
  | { type: 'name'; newName: string }
  | { type: 'avatarChange' };

export type MessageItemType =
  | 'data-extraction-notification'
  | 'community-invitation'
  | 'group-update-notification'
  | 'timer-update-notification'
  | 'call-notification'
  | 'interaction-notification'
  | 'message-request-response'
  | 'unsupported-message'
  | 'regular-message';

/** A message in the store. `messageType` says which of the optional properties is set. */
export interface MessageModelProps {
  propsForMessage: PropsForMessage;
  messageType: MessageItemType;
  isControlMessage: boolean;
  propsForDataExtractionNotification?: { type: number };
  propsForCommunityInvitation?: { serverName: string; fullUrl: string };
  propsForGroupUpdateMessage?: { change: GroupUpdateChange };
  propsForTimerNotification?: {
    timespanText: string;
    timespanSeconds: number | null;
    expirationMode: DisappearingMode;
  };
  propsForCallNotification?: {
    messageId: string;
    notificationType: CallNotificationType;
    media?: CallMedia;
  };
  propsForInteractionNotification?: { notificationType: InteractionNotification };
  propsForMessageRequestResponse?: Record<string, never>;
}

/** The message to which the user is writing a reply. */
export interface QuotedMessageDraft {
  author: string;
  text?: string;
  /** at most one */
  attachments: {
    contentType?: string | null;
    fileName: string | null;
    /** `objectUrl` is the absolute path of the thumbnail */
    thumbnail: (Partial<StoredPicture> & { objectUrl: string }) | null;
  }[];
  /** `sent_at` of the quoted message */
  referencedMessageSentAt: number;
  convoId: string;
  id: string;
  quotedAt: number;
}
