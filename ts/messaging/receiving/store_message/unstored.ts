/**
 * Messages that are still to be stored, or could not be. Whoever fetches from a server keeps its cursor
 * before them, so that they come again.
 */
import type { BaseDecodedEnvelope } from '../envelopes';

const unstored = new WeakSet<BaseDecodedEnvelope>();

export function noteUnstored(envelope: BaseDecodedEnvelope): void {
  unstored.add(envelope);
}

/** Also for duplicates and other messages that are dropped on purpose. */
export function noteSettled(envelope: BaseDecodedEnvelope): void {
  unstored.delete(envelope);
}

export function isUnstored(envelope: BaseDecodedEnvelope): boolean {
  return unstored.has(envelope);
}
