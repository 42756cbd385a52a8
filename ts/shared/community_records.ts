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
  /** The server's time of the newest post that was handled, in milliseconds. */
  newestPostAt?: number;
  /** Identifies the last posts by their content, because the same post may arrive again with another id. */
  recentPosts?: PostMark[];
  lastInboxIdFetched?: number;
  lastOutboxIdFetched?: number;
  /** The latest messages that this device has sent through this room, direct messages included. */
  postedHere?: Array<{ messageId: string; signedAt: number }>;
  /** A reaction that is shown but not confirmed by the server. `id` is the server's id of the post. */
  unansweredReaction?: { id: number; author: string; emoji: string; action: number };
}

export interface PostMark {
  /** The id of the post on the server. */
  id: number;
  /** Identifies the content of the post. */
  mark: string;
}
