/** What a community says of the reactions on a message. */
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { isEmoji } from '../../util/foreign_text';
import { log } from '../../util/logger';
import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import { toReactionList } from './reaction_list';

/** So many people per emoji are asked for; more may have reacted. */
export const REACTORS_FETCH_COUNT = 5;

/** By emoji, encoded as in a URL. */
export type CommunityReactions = Record<
  string,
  { index: number; count: number; you: boolean; reactors: string[] }
>;

export function readCommunityReactions(
  reactions: CommunityReactions,
  us: string,
): ReactionList | undefined {
  return toReactionList(
    Object.entries(reactions).flatMap(([key, { index, count, you, reactors }]) => {
      const emoji = decode(key);
      const senders = you && reactors.length > 0 ? putFirst(us, reactors) : reactors;
      const entry: ReactionEntry = { index, count, you, senders };
      return isEmoji(emoji) && count > 0
        ? [[emoji as string, entry] satisfies [string, ReactionEntry]]
        : [];
    }),
  );
}

function putFirst(us: string, reactors: string[]): string[] {
  const others = reactors.filter(id => !isUsAnyTolvanFromCache(id));
  return [us, ...others].slice(0, REACTORS_FETCH_COUNT);
}

function decode(key: string): string | undefined {
  try {
    return decodeURIComponent(key);
  } catch {
    log.warn('a community gave a reaction that is no text');
    return undefined;
  }
}
