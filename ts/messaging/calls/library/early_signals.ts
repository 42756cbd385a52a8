import { DURATION } from '../../../util/constants';

/** As long as an offer can still come. */
const KEPT_FOR = 5 * DURATION.MINUTES;
/** Anybody may send such signals. */
const MOST_KEPT = 50;
const MOST_UPDATES = 20;

interface Kept {
  at: number;
  /** who calls has hung up, or another device of ours has taken the call */
  end?: 'hungUp' | 'taken';
  updates: Uint8Array[];
}

/** Signals about calls that we know nothing of yet: the network keeps no order. */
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
