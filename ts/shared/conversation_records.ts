/** What a conversation is made of: the record that is stored, and the one that screens draw. */
import type { DisappearingMode } from './config_records';

/** Stored, and part of SQL. */
export const ConversationTypeEnum = {
  PRIVATE: 'private',
  /** a legacy group or a community */
  GROUP: 'group',
  /** a group with a swarm of its own */
  GROUPV2: 'groupv2',
} as const;
export type ConversationTypeEnum = (typeof ConversationTypeEnum)[keyof typeof ConversationTypeEnum];

/** Readers take any value above 0 as pinned and any below 0 as hidden. */
export const CONVERSATION_PRIORITIES = { default: 0, hidden: -1, pinned: 1 } as const;

/** The first is the default. */
export const ConversationNotificationSetting = ['all', 'disabled', 'mentions_only'] as const;
export type ConversationNotificationSettingType = (typeof ConversationNotificationSetting)[number];

/** A long action of the user that the conversation remembers until it has ended. */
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
  /** an account id, a blinded id, a group id, or server and room of a community */
  id: string;
  type: ConversationTypeEnum;
  /** in milliseconds; 0 keeps everything but communities out of the list */
  active_at?: number;
  /** of a legacy group */
  members?: string[];
  /** of a legacy group or a community, sorted */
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
  /** server time of a blinded contact's newest word against message requests */
  blocksTolvanMsgReqsTimestamp?: number;
  /** in milliseconds, of a legacy group */
  lastJoinedTimestamp?: number;
  /** our own name for a contact */
  nickname?: string;
  /** the contact's own name, or that of the group or community */
  displayNameInProfile?: string;
  /** in hex; opens the picture behind `avatarPointer` */
  profileKey?: string;
  avatarPointer?: string;
  /** the downloaded picture, below the attachments folder */
  avatarInProfile?: string;
  /** the same without motion */
  fallbackAvatarInProfile?: string;
  profileUpdatedSeconds?: number;
  /** who invited us to the group, or the community where a blinded chat began */
  conversationIdOrigin?: string;
  /** the swarm holds none of the group's configuration any more */
  isExpired03Group?: boolean;
  /** counted at every load, never written back */
  unreadCount?: number;
  mentionedUs?: boolean;
}

export interface LastMessageSummary {
  status?: LastMessageStatus;
  text: string;
  interactionType: ConversationInteractionType | null;
  interactionStatus: ConversationInteractionStatus | null;
}

/** What the store holds of a conversation. A member that has its default value is missing. */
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
