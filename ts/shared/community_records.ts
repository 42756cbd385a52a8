/** A community room that we have joined, as it is stored. */
export interface OpenGroupV2Room {
  /** without a slash at its end */
  serverUrl: string;
  roomId: string;
  /** server and room */
  conversationId: string;
  /** X25519, in hex */
  serverPublicKey: string;
  imageID?: string;
  roomName?: string;
  /** sorted, and the same for every room of a server */
  capabilities?: string[];
  maxMessageFetchedSeqNo?: number;
  /** Marks of the last posts, because the same post may arrive again with another id. */
  recentPosts?: PostMark[];
  lastInboxIdFetched?: number;
  lastOutboxIdFetched?: number;
  /** The same for direct messages between members. */
  recentLettersReceived?: PostMark[];
  recentLettersSent?: PostMark[];
  /** A reaction that is shown but not confirmed by the server. `id` is the server's id of the post. */
  unansweredReaction?: { id: number; author: string; emoji: string; action: number };
}

export interface PostMark {
  /** the server's */
  id: number;
  /** Identifies the content of the post. */
  mark: string;
}
