/** A community room that we have joined, as it is stored. */
export interface OpenGroupV2Room {
  /** without a slash at its end */
  serverUrl: string;
  roomId: string;
  /** Consists of the server's URL and the room's id. */
  conversationId: string;
  /** X25519, in hex */
  serverPublicKey: string;
  imageID?: string;
  roomName?: string;
  /** The server's capabilities, sorted. All rooms of a server have the same. */
  capabilities?: string[];
  maxMessageFetchedSeqNo?: number;
  /** When the newest post that we have received was sent, by the server's clock, in milliseconds. */
  newestPostAt?: number;
  /**
   * The latest posts that we have received. If the same post arrives again with another id, it is ignored.
   */
  recentPosts?: PostMark[];
  lastInboxIdFetched?: number;
  lastOutboxIdFetched?: number;
  /**
   * The latest messages that this device has sent through this room, including direct messages. When the
   * server returns one of our messages, this list tells whether another device has sent it.
   */
  postedHere?: PostedMessage[];
  /** The server's ids of second copies of our posts, which still have to be deleted there. */
  copiesToDelete?: number[];
  /** Changed reactions that are shown but not confirmed by the server. */
  unansweredReactions?: ChangedReaction[];
}

interface ChangedReaction {
  /** The server's id of the post. */
  id: number;
  author: string;
  emoji: string;
  action: number;
}

export interface PostedMessage {
  messageId: string;
  signedAt: number;
  /** True if the user has deleted the message for everyone, not only on this device. */
  isDeletedForEveryone?: boolean;
}

export interface PostMark {
  /** The id of the post on the server. */
  id: number;
  /**
   * The beginning of the post's signature. If a post was sent twice, both copies have this mark, but
   * different ids.
   */
  mark: string;
}
