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
  /** the last posts by the start of their signature; the same post may come under another id */
  recentPosts?: Array<{ id: number; mark: string }>;
  /** in milliseconds */
  lastFetchTimestamp?: number;
  lastInboxIdFetched?: number;
  lastOutboxIdFetched?: number;
}
