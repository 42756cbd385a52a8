/** The reactions on one message, by emoji. These are keys that others have chosen: no plain look-ups. */
import { PellamService } from '../../../protos';
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { ReactionRecord } from '../sending/content/visible_messages';

const { REACT } = PellamService.DataMessage.Reaction.Action;

export interface MessageReactions {
  /** absent without any */
  reacts?: ReactionList;
  /** what the next new emoji gets */
  reactsIndex?: number;
}

/** Nothing when the sender has reacted like this before. */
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
  // a community counts more people than it lists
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

/** Nothing instead of an empty list. */
export function toReactionList(
  entries: Iterable<[string, ReactionEntry]>,
): ReactionList | undefined {
  const reacts = Object.fromEntries(entries);
  return Object.keys(reacts).length > 0 ? reacts : undefined;
}
