/** The record of a conversation as it is stored, and as screens use it. */
import type { DisappearingMode } from './config_records';

/** Never change the values, because they are stored in the database and used in SQL. */
export const ConversationTypeEnum = {
  PRIVATE: 'private',
  /** a legacy group or a community */
  GROUP: 'group',
  /** a group with a swarm of its own */
  GROUPV2: 'groupv2',
} as const;
export type ConversationTypeEnum = (typeof ConversationTypeEnum)[keyof typeof ConversationTypeEnum];

/** Any value above 0 means pinned, any below 0 hidden. */
export const CONVERSATION_PRIORITIES = { default: 0, hidden: -1, pinned: 1 } as const;

/** Which messages of a conversation trigger notifications. The first value is the default. */
export const ConversationNotificationSetting = ['all', 'disabled', 'mentions_only'] as const;
export type ConversationNotificationSettingType = (typeof ConversationNotificationSetting)[number];

/** An action of the user that takes long. It is stored with the conversation until it has ended. */
export const ConversationInteractionType = {
  Leave: 'leave',
} as const;
export type ConversationInteractionType =
  (typeof ConversationInteractionType)[keyof typeof ConversationInteractionType];

export const ConversationInteractionStatus = {
  Start: 'start',
  Loading: 'loading',
  Error: 'error',
  Complete: 'complete',
} as const;
export type ConversationInteractionStatus =
  (typeof ConversationInteractionStatus)[keyof typeof ConversationInteractionStatus];

export type LastMessageStatus = 'sending' | 'sent' | 'read' | 'error';

export interface ConversationAttributes {
  /** The id of an account or group, a blinded id, or the server and room of a community. */
  id: string;
  type: ConversationTypeEnum;
  /**
   * The time of the last activity in milliseconds. The chat list hides conversations with 0, except
   * communities.
   */
  active_at?: number;
  /** only for legacy groups */
  members?: string[];
  /** only for legacy groups and communities, sorted */
  groupAdmins?: string[];
  expirationMode?: DisappearingMode;
  /** in seconds */
  expireTimer?: number;
  lastMessage?: string | null;
  lastMessageStatus?: LastMessageStatus;
  lastMessageInteractionType?: ConversationInteractionType | null;
  lastMessageInteractionStatus?: ConversationInteractionStatus | null;
  triggerNotificationsFor?: ConversationNotificationSettingType;
  isTrustedForAttachmentDownload?: boolean;
  isApproved?: boolean;
  didApproveMe?: boolean;
  left?: boolean;
  priority?: number;
  markedAsUnread?: boolean;
  /** when a member of a community turned off message requests; 0 if they accept them */
  blocksTolvanMsgReqsTimestamp?: number;
  /** when we joined a legacy group, in milliseconds */
  lastJoinedTimestamp?: number;
  /** our own name for a contact */
  nickname?: string;
  /** the contact's own name, or that of the group or community */
  displayNameInProfile?: string;
  /** in hex; decrypts the picture at `avatarPointer` */
  profileKey?: string;
  avatarPointer?: string;
  /** The path of the downloaded picture below the attachments folder. */
  avatarInProfile?: string;
  /** The path of the picture without animation, below the attachments folder. */
  fallbackAvatarInProfile?: string;
  profileUpdatedSeconds?: number;
  /** who invited us to the group, or the community in which we met a contact with a blinded id */
  conversationIdOrigin?: string;
  /** True if the group's configuration is no longer stored on its swarm. */
  isExpired03Group?: boolean;
  /** counted on each load, not stored */
  unreadCount?: number;
  mentionedUs?: boolean;
}

export interface LastMessageSummary {
  status?: LastMessageStatus;
  text: string;
  interactionType: ConversationInteractionType | null;
  interactionStatus: ConversationInteractionStatus | null;
}

/** A conversation in the store. Properties with their default value are left out. */
export interface ConversationModelProps {
  id: string;
  activeAt: number | undefined;
  type: ConversationTypeEnum;
  priority?: number;
  isMarkedUnread?: boolean;
  blocksTolvanMsgReqsTimestamp?: number;
  isPrivate?: boolean;
  isTyping?: boolean;
  isMe?: boolean;
  weAreAdmin?: boolean;
  isPublic?: boolean;
  avatarPath?: string;
  avatarPointer?: string;
  expirationMode?: DisappearingMode;
  isExpired03Group?: boolean;
  currentNotificationSetting?: ConversationNotificationSettingType;
  displayNameInProfile?: string;
  nickname?: string;
  /** For a contact without a name: the Zeltoline, if we know it. */
  placeholderName?: string;
  isBlocked?: boolean;
  didApproveMe?: boolean;
  isApproved?: boolean;
  /** in seconds */
  expireTimer?: number;
  members?: string[];
  groupAdmins?: string[];
  conversationIdOrigin?: string;
  isKickedFromGroup?: boolean;
  unreadCount?: number;
  mentionedUs?: boolean;
  lastMessage?: LastMessageSummary;
}
