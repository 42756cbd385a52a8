/** The types of the library's parameters and results. Missing values are returned as null. */

/** An account id ("05"), group id ("03") or legacy group id ("05"): 66 hexadecimal digits. */
export type Id = string;

type Optional<T> = T | null | undefined;

export interface ProfilePicture {
  url: string | null;
  /** 32 bytes. */
  key: Uint8Array | null;
}

export interface ProfilePictureInput {
  url?: string | null;
  key?: Uint8Array | null;
}

export type ExpirationMode = 'off' | 'deleteAfterRead' | 'deleteAfterSend';

export interface Contact {
  id: Id;
  name: string | null;
  nickname: string | null;
  approved: boolean;
  approvedMe: boolean;
  blocked: boolean;
  /** −1 for hidden, 0 by default, above 0 for pinned. */
  priority: number;
  createdAtSeconds: number;
  expirationMode: ExpirationMode;
  expirationTimerSeconds: number;
  profileUpdatedSeconds: number;
  profilePicture: ProfilePicture;
}

/** Times in Unix seconds. 0 means that it never happened. */
export interface ContactTimes {
  /** When the contact was last deleted, even if it has been added again since. */
  deletedAtSeconds: number;
  hiddenAtSeconds: number;
  /** 0 if the contact is not blocked now. */
  blockedAtSeconds: number;
  /**
   * When the contact was last unblocked or deleted. 0 if the contact is blocked now. After a deletion, a time
   * later than `deletedAtSeconds` means that the contact had been unblocked before it was deleted.
   */
  unblockedAtSeconds: number;
}

/** A contact to save. Values that are missing, null or empty count as not set. */
export interface ContactInput {
  id: Id;
  name?: string | null;
  nickname?: string | null;
  approved?: boolean | null;
  approvedMe?: boolean | null;
  blocked?: boolean | null;
  priority?: number | null;
  createdAtSeconds?: number | null;
  expirationMode?: string | null;
  expirationTimerSeconds?: number | null;
  profileUpdatedSeconds?: number | null;
  profilePicture?: ProfilePictureInput | null;
}

export interface UserGroup {
  pubkeyHex: Id;
  /** The group's 64-byte Ed25519 secret key. Null if we are no admin. */
  secretKey: Uint8Array | null;
  /** Our credentials for the group's swarm. */
  authData: Uint8Array | null;
  priority: number;
  name: string | null;
  joinedAtSeconds: number;
  invitePending: boolean;
  kicked: boolean;
  destroyed: boolean;
  disappearingTimerSeconds: number;
}

/** A group to save. Null keeps the stored value, empty bytes clear it. */
export type UserGroupInput = { pubkeyHex: Id } & {
  [K in Exclude<keyof UserGroup, 'pubkeyHex'>]?: Optional<UserGroup[K]>;
};

export interface Community {
  fullUrlWithPubkey: string;
  baseUrl: string;
  roomCasePreserved: string;
  /** The server's public key, in hex. */
  pubkeyHex: string;
  priority: number;
}

export interface LegacyGroupMember {
  pubkeyHex: Id;
  isAdmin: boolean;
}

export interface LegacyGroup {
  pubkeyHex: Id;
  name: string;
  priority: number;
  members: LegacyGroupMember[];
  disappearingTimerSeconds: number;
  encPubkey: Uint8Array;
  encSeckey: Uint8Array;
  joinedAtSeconds: number;
}

export type LegacyGroupInput = { pubkeyHex: Id } & {
  [K in Exclude<keyof LegacyGroup, 'pubkeyHex'>]?: Optional<LegacyGroup[K]>;
};

export interface ReadState {
  lastReadTsMs: number;
  forcedUnread: boolean;
}

export type ConvoReadState = ReadState & { pubkeyHex: Id };
export type CommunityReadState = ReadState & Omit<Community, 'priority'>;

export interface GroupInfo {
  name: string | null;
  description: string;
  profilePicture: ProfilePicture;
  expirySeconds: number | null;
  createdAtSeconds: number | null;
  deleteBeforeSeconds: number | null;
  deleteAttachBeforeSeconds: number | null;
  isDestroyed: boolean;
}

export type GroupInfoInput = {
  [K in Exclude<keyof GroupInfo, 'profilePicture' | 'isDestroyed'>]?: Optional<GroupInfo[K]>;
} & { profilePicture?: ProfilePictureInput | null; isDestroyed?: boolean | null };

export type GroupMemberStatus =
  | 'INVITE_NOT_SENT'
  | 'INVITE_SENDING'
  | 'INVITE_SENT'
  | 'INVITE_FAILED'
  | 'INVITE_ACCEPTED'
  | 'INVITE_UNKNOWN'
  | 'PROMOTION_NOT_SENT'
  | 'PROMOTION_SENDING'
  | 'PROMOTION_SENT'
  | 'PROMOTION_FAILED'
  | 'PROMOTION_ACCEPTED'
  | 'PROMOTION_UNKNOWN'
  | 'REMOVED_MEMBER'
  | 'REMOVED_MEMBER_AND_MESSAGES'
  | 'REMOVED_UNKNOWN';

export interface GroupMember {
  pubkeyHex: Id;
  name: string;
  profilePicture: ProfilePicture;
  memberStatus: GroupMemberStatus;
  nominatedAdmin: boolean;
  /** True if the new member also gets the keys of earlier messages. */
  supplement: boolean;
  profileUpdatedSeconds: number;
  /** When an admin last invited the member. 0 if an earlier version has added the member. */
  invitedAtSeconds: number;
}

export interface MemberProfile {
  name?: string | null;
  profilePicture?: ProfilePictureInput | null;
  profileUpdatedSeconds?: number | null;
}

/** A stored config message as a service node returns it. */
export interface ConfigMessage {
  data: Uint8Array;
  hash: string;
}

export interface ConfigPush {
  /** Encrypted messages. Store each one on the swarm separately. */
  data: Uint8Array[];
  seqno: number;
  /** The hashes of the stored messages that `data` replaces. Delete them after storing `data`. */
  hashes: string[];
  namespace: number;
}

export interface ConfigConfirm {
  seqno: number;
  /** The hashes of the uploaded messages, in the order in which `push` has returned them. */
  hashes: string[];
}
