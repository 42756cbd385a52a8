/**
 * Stores deletions, reactions and read receipts that have arrived before their message, so that they are
 * applied when it arrives. A node may return them in this order, and another device of ours may send the copy
 * of its message late.
 */
import groupBy from 'lodash/groupBy.js';
import sortBy from 'lodash/sortBy.js';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { TTL_DEFAULT } from '../../util/constants';
import { JobQueue } from '../../util/job_queue';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';
import type { ReactionRecord } from '../sending/content/visible_messages';
import type { BaseDecodedEnvelope } from './envelopes';
import { trackReceiving } from './receiving_work';

/** The limits exist because other people send these changes. */
const MOST_PER_SENDER = 300;
const MOST = 3000;
/** Longer changes are not stored. In characters of JSON. */
const LONGEST = 700;

/** A reaction that somebody has added to a message or removed from it. */
export interface ReactionChange {
  reaction: ReactionRecord;
  sender: string;
  sentAt?: number;
  conversationId: string;
  /** Set if the message is known. Otherwise `reaction` identifies it. */
  messageId?: string;
}

interface EarlyChange {
  sender: string;
  arrivedAt: number;
  /** Identifies the message, and tells deletions from other changes. */
  key: string;
  /** Undefined for deletions and read receipts. */
  reactionChange?: ReactionChange;
}

const saves = new JobQueue();
let unsaved: EarlyChange[] = [];
/** By `key`, so that looking up the changes of a message is fast. */
const readSaved = () => Storage.get<Record<string, EarlyChange[]>>(SettingsKey.earlyChanges, {});

const find = (key: string) => [
  ...(readSaved()[key] ?? []),
  ...unsaved.filter(change => change.key === key),
];

const makeKey = (...parts: Array<string | number | undefined>) => parts.join(' ');

/**
 * Stores requests to delete messages. `messages` are their hashes or, in direct chats, their dates. With
 * `author`, only messages by this person are deleted. Requests from a group's admin have no `author`, because
 * they may delete any message.
 */
export function noteEarlyDeletions(
  source: string,
  messages: Array<string | number>,
  author = '',
): void {
  const changes = messages.map(message => ({ key: makeKey('deletion', source, message, author) }));
  note(author || source, changes);
}

export function noteEarlyReaction(reactionChange: ReactionChange): void {
  const { conversationId, reaction, sender } = reactionChange;
  const key = makeKey('change', conversationId, reaction.id, reaction.author);
  note(sender, [{ key, reactionChange }]);
}

/** `sentTimes` are the dates of our messages that the other person of a direct chat has read. */
export function noteEarlyReceipts(reader: string, sentTimes: number[]): void {
  const us = UserUtils.getOurPubKeyStrFromCache();
  const changes = sentTimes.map(sentAt => ({ key: makeKey('change', reader, sentAt, us) }));
  note(reader, changes);
}

/** Returns true if the message must not be stored, because its deletion has arrived before it. */
export function wasDeletedEarly(envelope: BaseDecodedEnvelope): boolean {
  const { source, sentAtMs, messageHash } = envelope;
  const author = envelope.getAuthor();
  return [
    makeKey('deletion', source, sentAtMs, author),
    makeKey('deletion', source, messageHash, author),
    makeKey('deletion', source, messageHash, ''),
  ].some(key => find(key).length > 0);
}

/** Returns the reactions and read receipts that have arrived before this message, in the order of arrival. */
export function getEarlyChanges(message: MessageModel): EarlyChange[] {
  const key = makeKey(
    'change',
    message.getConversationId(),
    message.getSentAt(),
    message.get('source'),
  );
  return find(key);
}

function note(sender: string, changes: Array<Pick<EarlyChange, 'key' | 'reactionChange'>>): void {
  const arrivedAt = readExpiryClock();
  const fresh = changes
    .filter(change => JSON.stringify(change).length <= LONGEST)
    .map(change => ({ ...change, sender, arrivedAt }));
  if (fresh.length === 0) return;
  unsaved.push(...fresh);
  trackReceiving(saves.add(save));
}

/** Saves all changes that have arrived since the last write. There may be thousands after a long absence. */
async function save(): Promise<void> {
  if (unsaved.length === 0) return;
  // The network deletes messages after this time, so older changes are useless.
  const oldest = readExpiryClock() - TTL_DEFAULT.CONTENT_MESSAGE;
  const all = [...Object.values(readSaved()).flat(), ...unsaved];
  unsaved = [];
  const bySender = groupBy(
    all.filter(({ arrivedAt }) => arrivedAt > oldest),
    'sender',
  );
  const kept = Object.values(bySender).flatMap(ofSender => ofSender.slice(-MOST_PER_SENDER));
  const newest = sortBy(kept, 'arrivedAt').slice(-MOST);
  await Storage.put(SettingsKey.earlyChanges, groupBy(newest, 'key'));
}
