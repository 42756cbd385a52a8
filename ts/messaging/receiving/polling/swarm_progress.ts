/**
 * How far each swarm has been read. Every node has a cursor for each namespace: the hash of the last item
 * that we took from it. Cursors last in the database, since a restart must not read everything again.
 */
import { Data } from '../../../data/data';

export interface Cursor {
  /** the node */
  edkey: string;
  /** the account or group */
  pubkey: string;
  namespace: number;
  hash: string;
  /** of the item that has this hash */
  expiration: number;
  /** as `cursorResetCount` was when the node was asked: after a reset, its answer counts no more */
  resetsAtStart: number;
}

type Place = Pick<Cursor, 'edkey' | 'pubkey' | 'namespace'>;

export class SwarmProgress {
  /** by account or group, then by node and namespace */
  private readonly lastHashes = new Map<string, Map<string, string>>();
  private readonly cursorResets = new Map<string, number>();
  /** Of messages that are being received: they are not in the database yet. */
  private readonly hashesUnderWay = new Map<string, Set<string>>();

  /** Empty when nothing is known. */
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
    // a reset that came meanwhile has also removed what was just written
    if (this.cursorResetCount(pubkey) === resetsAtStart) this.remember(cursor, hash);
  }

  /** The next poll begins with the oldest messages. */
  async resetLastHashesForConversation(pubkey: string): Promise<void> {
    this.cursorResets.set(pubkey, this.cursorResetCount(pubkey) + 1);
    this.hashesUnderWay.delete(pubkey);
    await Data.clearLastHashesForConvoId(pubkey);
    this.lastHashes.delete(pubkey);
  }

  cursorResetCount(pubkey: string): number {
    return this.cursorResets.get(pubkey) ?? 0;
  }

  /** Keeps those that have not been received yet, nor are being received. */
  async handleSeenMessages<Item extends { hash: string }>(
    items: Item[],
    pubkey: string,
  ): Promise<Item[]> {
    if (items.length === 0) return [];
    // taken first: what ends from now on is in the database by the time that it is asked
    const seen = new Set(this.hashesUnderWay.get(pubkey));
    for (const hash of await Data.getSeenMessagesByHashList(items.map(item => item.hash))) {
      seen.add(hash);
    }
    return items.filter(({ hash }) => !seen.has(hash));
  }

  /** Gives the function to call when they are in the database. */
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
