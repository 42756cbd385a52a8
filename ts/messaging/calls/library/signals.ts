/** What two devices tell each other of a call. What a blob holds is the connection's own business. */

export type HangupKind = 'normal' | 'accepted' | 'declined' | 'busy' | 'needPermission';

export type Signal =
  | { type: 'offer'; isVideo: boolean; blob: Uint8Array }
  | { type: 'answer'; blob: Uint8Array }
  /** whatever changes after the offer and the answer */
  | { type: 'updates'; blobs: Uint8Array[] }
  | { type: 'hangup'; kind: HangupKind };

export type OfferSignal = Extract<Signal, { type: 'offer' }>;

/** The way of sound and picture between two devices. */
export interface Connection {
  prepareOffer(): Promise<void>;
  /** Finds a relay while a call rings, when nothing of the caller may reach the connection. */
  prepareRelay(): Promise<void>;
  /** Begins to look for the caller, so it must wait until the user has accepted. */
  prepareAnswer(offer: Uint8Array): Promise<void>;
  /** The offer or answer, once it is prepared. */
  describe(): Uint8Array;
  takeAnswer(answer: Uint8Array): Promise<void>;
  takeUpdate(update: Uint8Array): Promise<void>;
  /** The other side hears of it at once, if the connection stands. */
  close(): void;
}

export interface ConnectionEvents {
  stands(): void;
  breaks(): void;
  /** the other side has closed it */
  closed(): void;
  updates(blobs: Uint8Array[]): void;
}

/** Other relays may. */
export class NoRelayError extends Error {
  override name = 'NoRelayError';
}
