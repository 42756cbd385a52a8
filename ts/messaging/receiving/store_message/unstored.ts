/**
 * Received messages that are not stored yet, or could not be stored. Polls of communities fetch them again.
 */
import type { BaseDecodedEnvelope } from '../envelopes';

const unstored = new WeakSet<BaseDecodedEnvelope>();

export function noteUnstored(envelope: BaseDecodedEnvelope): void {
  unstored.add(envelope);
}

/**
 * Marks a message as done. Call it for stored messages, and for those that are dropped, such as duplicates.
 */
export function noteSettled(envelope: BaseDecodedEnvelope): void {
  unstored.delete(envelope);
}

export function isUnstored(envelope: BaseDecodedEnvelope): boolean {
  return unstored.has(envelope);
}
