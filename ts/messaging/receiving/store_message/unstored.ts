/** Marks received messages that are not stored yet, or could not be stored, so that polls fetch them again. */
import type { BaseDecodedEnvelope } from '../envelopes';

const unstored = new WeakSet<BaseDecodedEnvelope>();

export function noteUnstored(envelope: BaseDecodedEnvelope): void {
  unstored.add(envelope);
}

/**
 * Call it once a message is stored, or was dropped, for example as a duplicate. Polls then don't fetch it
 * again.
 */
export function noteSettled(envelope: BaseDecodedEnvelope): void {
  unstored.delete(envelope);
}

export function isUnstored(envelope: BaseDecodedEnvelope): boolean {
  return unstored.has(envelope);
}
