/**
 * Keeps the latest messages of blocked people in memory. If the user unblocks somebody on another device,
 * this device learns of it later, and then handles what was sent since.
 */
import partition from 'lodash/partition.js';
import { DURATION } from '../../../util/constants';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { BlockedNumberController } from '../../conversations/blocked_contacts';
import type { BaseDecodedEnvelope } from '../envelopes';

const MOST_KEPT = 100;

let kept: BaseDecodedEnvelope[] = [];

export function keepWhileBlocked(envelope: BaseDecodedEnvelope): void {
  kept = [...kept, envelope].slice(-MOST_KEPT);
}

/** Returns the dropped messages that were sent after their author was unblocked. Forgets the earlier ones. */
export async function takeMessagesSinceUnblocking(): Promise<BaseDecodedEnvelope[]> {
  const [blocked, unblocked] = partition(kept, envelope =>
    BlockedNumberController.isBlocked(envelope.getAuthor()),
  );
  kept = blocked;
  const found: BaseDecodedEnvelope[] = [];
  for (const envelope of unblocked) {
    const { unblockedAtSeconds } = await ContactsWrapperActions.getTimes(envelope.getAuthor());
    if (envelope.getStoredTimeMs() >= unblockedAtSeconds * DURATION.SECONDS) found.push(envelope);
  }
  return found;
}
