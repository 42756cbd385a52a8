/** Reads the reactions to a message that a community server reports. */
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { PubKey } from '../../shared/pub_key';
import { isEmoji } from '../../util/foreign_text';
import { log } from '../../util/logger';
import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import { toReactionList } from './reaction_list';

/** How many people per emoji the server is asked for. More may have reacted. */
export const REACTORS_FETCH_COUNT = 5;

/** The limit protects against a hostile server that would fill the window with emoji. */
const MOST_EMOJIS = 100;

/** The keys are URL-encoded emoji. */
export type CommunityReactions = Record<
  string,
  { index: number; count: number; you: boolean; reactors: string[] }
>;

export function readCommunityReactions(
  reactions: CommunityReactions,
  us: string,
): ReactionList | undefined {
  const entries = Object.entries(reactions).flatMap(([key, told]) => {
    const emoji = decode(key);
    const { index, count, you, reactors } = told ?? {};
    if (!isEmoji(emoji) || !isCount(count) || count === 0) return [];
    const known = Array.isArray(reactors) ? reactors.filter(id => PubKey.validate(id)) : [];
    const senders = you && known.length > 0 ? putFirst(us, known) : known;
    const entry: ReactionEntry = {
      index: isCount(index) ? index : 0,
      count,
      you: Boolean(you),
      senders: senders.slice(0, REACTORS_FETCH_COUNT),
    };
    return [[emoji, entry] satisfies [string, ReactionEntry]];
  });
  return toReactionList(entries.slice(0, MOST_EMOJIS));
}

const isCount = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0;

function putFirst(us: string, reactors: string[]): string[] {
  const others = reactors.filter(id => !isUsAnyTolvanFromCache(id));
  return [us, ...others].slice(0, REACTORS_FETCH_COUNT);
}

function decode(key: string): string | undefined {
  try {
    return decodeURIComponent(key);
  } catch {
    log.warn('a community sent a reaction that cannot be decoded');
    return undefined;
  }
}
