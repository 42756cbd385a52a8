/**
 * Stores which items we have already fetched from each swarm. For each node and namespace there is a cursor,
 * the hash of the last fetched item. Cursors are saved in the database, so that a restart does not fetch
 * everything again.
 */
import { Data } from '../../../data/data';

export interface Cursor {
  /** The node's Ed25519 key. */
  edkey: string;
  /** The id of the account or group. */
  pubkey: string;
  namespace: number;
  hash: string;
  /** When the swarm deletes the item with this hash. */
  expiration: number;
  /** `cursorResetCount` at the time of the request. If it has changed since, the cursor is outdated. */
  resetsAtStart: number;
}

type Place = Pick<Cursor, 'edkey' | 'pubkey' | 'namespace'>;

class SwarmProgress {
  /** The hash of the last item that we have fetched: for each account or group, by node and namespace. */
  private readonly lastHashes = new Map<string, Map<string, string>>();
  private readonly cursorResets = new Map<string, number>();
  /**
   * Hashes of messages that are still being stored, by account or group. They are not in the database yet.
   */
  private readonly hashesUnderWay = new Map<string, Set<string>>();

  /**
   * Returns the hash of the last item that we fetched from this node, or an empty string if we have fetched
   * none.
   */
  async getLastHash(edkey: string, pubkey: string, namespace: number): Promise<string> {
    const known = this.lastHashes.get(pubkey)?.get(`${edkey} ${namespace}`);
    if (known) return known;
    const resets = this.cursorResetCount(pubkey);
    const hash = (await Data.getLastHashBySnode(pubkey, edkey, namespace)) ?? '';
    if (resets === this.cursorResetCount(pubkey)) this.remember({ edkey, pubkey, namespace }, hash);
    return hash;
  }

  async updateLastHash(cursor: Cursor): Promise<void> {
    const { edkey, pubkey, namespace, hash, expiration, resetsAtStart } = cursor;
    const current = await this.getLastHash(edkey, pubkey, namespace);
    if (this.cursorResetCount(pubkey) !== resetsAtStart) return;
    if (current !== hash) {
      const place = { convoId: pubkey, snode: edkey, namespace };
      await Data.updateLastHash({ ...place, hash, expiresAt: expiration });
    }
    // Don't cache the hash if the cursors were reset in the meantime, because its database row was then
    // deleted.
    if (this.cursorResetCount(pubkey) === resetsAtStart) this.remember(cursor, hash);
  }

  /** Makes the next poll fetch everything from the beginning. */
  async resetLastHashesForConversation(pubkey: string): Promise<void> {
    this.cursorResets.set(pubkey, this.cursorResetCount(pubkey) + 1);
    this.hashesUnderWay.delete(pubkey);
    await Data.clearLastHashesForConvoId(pubkey);
    this.lastHashes.delete(pubkey);
  }

  cursorResetCount(pubkey: string): number {
    return this.cursorResets.get(pubkey) ?? 0;
  }

  /** Returns those of the fetched messages that are neither stored nor being stored. */
  async handleSeenMessages<Item extends { hash: string }>(
    items: Item[],
    pubkey: string,
  ): Promise<Item[]> {
    if (items.length === 0) return [];
    // First copy the hashes of the messages that are being stored, then read the database. In the other
    // order, a message that is stored in between would be missing in both.
    const seen = new Set(this.hashesUnderWay.get(pubkey));
    for (const hash of await Data.getSeenMessagesByHashList(items.map(item => item.hash))) {
      seen.add(hash);
    }
    return items.filter(({ hash }) => !seen.has(hash));
  }

  /**
   * Marks messages as being stored, so that other polls ignore them. Call the returned function once their
   * hashes are in the database.
   */
  holdHashes(pubkey: string, hashes: string[]): () => void {
    const held = this.hashesUnderWay.get(pubkey) ?? new Set();
    this.hashesUnderWay.set(pubkey, held);
    for (const hash of hashes) held.add(hash);
    return () => {
      for (const hash of hashes) held.delete(hash);
    };
  }

  private remember({ edkey, pubkey, namespace }: Place, hash: string): void {
    const ofKey = this.lastHashes.get(pubkey) ?? new Map<string, string>();
    this.lastHashes.set(pubkey, ofKey.set(`${edkey} ${namespace}`, hash));
  }
}

export const swarmProgress = new SwarmProgress();
