/** A service node as the network lists it. Nodes are told apart by their Ed25519 key. */
export interface Snode {
  ip: string;
  /** of its storage server, over HTTPS */
  port: number;
  /** both keys in hex; onion layers are sealed for the first */
  pubkey_x25519: string;
  pubkey_ed25519: string;
}
