/**
 * The signals that two devices exchange about a call. Each `blob` contains WebRTC data, which only the
 * connection reads.
 */

export type HangupKind = 'normal' | 'accepted' | 'declined' | 'busy' | 'needPermission';

export type Signal =
  | { type: 'offer'; isVideo: boolean; blob: Uint8Array }
  | { type: 'answer'; blob: Uint8Array }
  /**
   * Sent after the offer and the answer: further addresses at which the sender can be reached (ICE
   * candidates), and new descriptions to reconnect after a break.
   */
  | { type: 'updates'; blobs: Uint8Array[] }
  | { type: 'hangup'; kind: HangupKind };

export type OfferSignal = Extract<Signal, { type: 'offer' }>;

/** Carries sound and video between two devices. */
export interface Connection {
  prepareOffer(): Promise<void>;
  /**
   * Looks for a relay while the call is still ringing, so that accepting it is faster. Must not contact the
   * caller, whom the user may not want to talk to.
   */
  prepareRelay(): Promise<void>;
  /** Starts contacting the caller, so call it only after the user has accepted. */
  prepareAnswer(offer: Uint8Array): Promise<void>;
  /** Returns the prepared offer or answer. */
  describe(): Uint8Array;
  takeAnswer(answer: Uint8Array): Promise<void>;
  takeUpdate(update: Uint8Array): Promise<void>;
  /** Closes the connection. If the other side was connected, it gets its `closed` event at once. */
  close(): void;
}

export interface ConnectionEvents {
  stands(): void;
  breaks(): void;
  /** The other side has closed the connection. */
  closed(): void;
  updates(blobs: Uint8Array[]): void;
}

/** Thrown if no relay has answered in time. The call then also tries the slower relays over TCP and TLS. */
export class NoRelayError extends Error {
  override name = 'NoRelayError';
}
