import { DURATION } from '../../../util/constants';

/** How long signals are kept while the offer of their call is missing. */
const KEPT_FOR = 5 * DURATION.MINUTES;
/**
 * Early signals are kept for at most this many calls. Without this limit, strangers could fill the memory.
 */
const MOST_KEPT = 50;
/** The largest number of connection updates that are kept for a call before its offer arrives. */
const MOST_UPDATES = 20;

interface Kept {
  at: number;
  /** The caller has hung up, or another device of ours has answered. */
  end?: 'hungUp' | 'taken';
  updates: Uint8Array[];
}

/** Signals that arrived before the offer of their call, since the network does not keep the order. */
export class EarlySignals {
  private readonly kept = new Map<string, Kept>();

  keepEnd(sender: string, callId: bigint, end: 'hungUp' | 'taken'): void {
    this.find(sender, callId).end = end;
  }

  keepUpdates(sender: string, callId: bigint, blobs: Uint8Array[]): void {
    const { updates } = this.find(sender, callId);
    updates.push(...blobs.slice(0, MOST_UPDATES - updates.length));
  }

  take(sender: string, callId: bigint): Kept | undefined {
    const key = `${sender} ${callId}`;
    const kept = this.kept.get(key);
    this.kept.delete(key);
    return kept;
  }

  private find(sender: string, callId: bigint): Kept {
    const key = `${sender} ${callId}`;
    const known = this.kept.get(key);
    if (known) return known;
    const now = performance.now();
    for (const [oldKey, { at }] of this.kept) {
      if (now - at > KEPT_FOR || this.kept.size >= MOST_KEPT) this.kept.delete(oldKey);
    }
    const kept: Kept = { at: now, updates: [] };
    this.kept.set(key, kept);
    return kept;
  }
}
