/**
 * Changes the reactions to a message. They are stored in an object with one key for each emoji. Look them up
 * in a `Map` instead, because other people choose the keys and could send "__proto__".
 */
import { PellamService } from '../../../protos';
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { ReactionRecord } from '../sending/content/visible_messages';

const { REACT } = PellamService.DataMessage.Reaction.Action;

export interface MessageReactions {
  /** Undefined if there are none. */
  reacts?: ReactionList;
  /** The index that the next new emoji of this message will get. */
  reactsIndex?: number;
  ownReactionTimes?: number[];
}

/**
 * Adds or removes a reaction, and returns the new list. Returns undefined if the sender has already reacted
 * with this emoji.
 */
export function applyReaction(
  { reacts = {}, reactsIndex = 0 }: MessageReactions,
  { emoji, action }: ReactionRecord,
  sender: string,
): MessageReactions | undefined {
  const entries = new Map(Object.entries(reacts));
  const known: Partial<ReactionEntry> = entries.get(emoji) ?? {};
  const { count = 0, senders: knownSenders = [], index = reactsIndex } = known;
  const isListed = knownSenders.includes(sender);
  if (action === REACT && isListed) return undefined;
  const others = knownSenders.filter(id => id !== sender);
  const senders = action === REACT ? [...others, sender] : others;
  // In a community, `count` also includes people who are not listed in `senders`.
  const newCount = count + senders.length - knownSenders.length;
  if (newCount > 0) {
    const you = senders.some(isUsAnyTolvanFromCache);
    entries.set(emoji, { count: newCount, index, senders, you });
  } else {
    entries.delete(emoji);
  }
  return {
    reacts: toReactionList(entries),
    reactsIndex: newCount > 0 && known.index === undefined ? index + 1 : reactsIndex,
  };
}

export function removeEmoji(reacts: ReactionList = {}, emoji: string): ReactionList | undefined {
  return toReactionList(Object.entries(reacts).filter(([key]) => key !== emoji));
}

/** Returns the entries as an object, or undefined if there are none. */
export function toReactionList(
  entries: Iterable<[string, ReactionEntry]>,
): ReactionList | undefined {
  const reacts = Object.fromEntries(entries);
  return Object.keys(reacts).length > 0 ? reacts : undefined;
}
