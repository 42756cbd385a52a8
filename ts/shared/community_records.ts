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
  /** of the last posts: the same one may come again under another id */
  recentPosts?: PostMark[];
  lastInboxIdFetched?: number;
  lastOutboxIdFetched?: number;
  /** likewise, of the last messages between members */
  recentLettersReceived?: PostMark[];
  recentLettersSent?: PostMark[];
  /** it shows already, but the server may never have heard of it; `id` is that of the post there */
  unansweredReaction?: { id: number; author: string; emoji: string; action: number };
}

export interface PostMark {
  /** the server's */
  id: number;
  /** what makes the post that one */
  mark: string;
}
