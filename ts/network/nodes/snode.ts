/** A service node, identified by its Ed25519 key. */
export interface Snode {
  ip: string;
  /** The HTTPS port of its storage server. */
  port: number;
  /** The key that encrypts onion layers, in hex. */
  pubkey_x25519: string;
  pubkey_ed25519: string;
}
