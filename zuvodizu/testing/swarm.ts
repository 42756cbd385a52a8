const TTL_MS = 30 * 86_400_000;

export interface StoredMessage {
  hash: string;
  data: Uint8Array;
  namespace: number;
  /** Increases with each stored message. Devices store the position up to which they have read. */
  position: number;
  expiresAt: number;
}

/**
 * Simulates the service nodes that store the messages: equal data gets the same hash, messages expire unless
 * prolonged, and nodes may lose some.
 */
export class Swarm {
  private readonly stored = new Map<string, StoredMessage>();
  private lastPosition = 0;

  constructor(private readonly now: () => number) {}

  store(namespace: number, data: Uint8Array): string {
    const hash = hashOf(namespace, data);
    const position = this.stored.get(hash)?.position ?? ++this.lastPosition;
    this.stored.set(hash, { hash, data, namespace, position, expiresAt: this.now() + TTL_MS });
    return hash;
  }

  retrieve(namespace: number, after = 0): StoredMessage[] {
    this.expire();
    return [...this.stored.values()]
      .filter(message => message.namespace === namespace && message.position > after)
      .sort((a, b) => a.position - b.position);
  }

  prolong(hashes: readonly string[]): void {
    this.expire();
    for (const hash of hashes) {
      const message = this.stored.get(hash);
      if (message) {
        message.expiresAt = this.now() + TTL_MS;
      }
    }
  }

  delete(hashes: readonly string[]): void {
    hashes.forEach(hash => void this.stored.delete(hash));
  }

  private expire(): void {
    const now = this.now();
    for (const { hash, expiresAt } of this.stored.values()) {
      if (expiresAt <= now) {
        this.stored.delete(hash);
      }
    }
  }
}

/** A short and quick hash, sufficient for the messages of one test. */
function hashOf(namespace: number, data: Uint8Array): string {
  let a = 0x9e3779b9 ^ namespace;
  let b = 0x85ebca6b ^ data.length;
  for (const byte of data) {
    a = Math.imul(a ^ byte, 0x01000193);
    b = Math.imul(b ^ byte, 0x5bd1e995) ^ (b >>> 15);
  }
  return `${(a >>> 0).toString(36)}-${(b >>> 0).toString(36)}`;
}
