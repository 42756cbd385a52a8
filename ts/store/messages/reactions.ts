/** The reactions to a message. */
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { useMessagePropsByMessageId } from './hooks';

/** Sorted by count, the most frequent emoji first. */
export type SortedReacts = [emoji: string, details: ReactionEntry][];

/**
 * One shared array, so that messages without reactions get the same object at each render.
 */
const NONE: SortedReacts = [];
/**
 * Keyed by the list object itself, so a changed list must be a new object to be sorted again.
 * Entries vanish with their lists.
 */
const known = new WeakMap<ReactionList, SortedReacts>();

export function useMessageReactsPropsById(messageId: string | undefined) {
  const message = useMessagePropsByMessageId(messageId);
  if (!message) return null;
  const { convoId, conversationType, reacts, serverId } = message.propsForMessage;
  return { convoId, conversationType, reacts, serverId, sortedReacts: sortReacts(reacts) };
}

export const useMessageSortedReacts = (messageId: string | undefined): SortedReacts =>
  useMessageReactsPropsById(messageId)?.sortedReacts ?? NONE;

function sortReacts(reacts: ReactionList | undefined): SortedReacts | undefined {
  if (!reacts) return undefined;
  // Counts of 1, 3 and 2 come out as 3, 2, 1. Emojis with equal counts keep the order they have in
  // the list, as the sort is stable.
  const sorted =
    known.get(reacts) ??
    Object.entries(reacts).sort(([, one], [, other]) => other.count - one.count);
  known.set(reacts, sorted);
  // Old versions stored reactions without senders. They can't be shown.
  return sorted.every(([, { senders }]) => Array.isArray(senders)) ? sorted : undefined;
}
