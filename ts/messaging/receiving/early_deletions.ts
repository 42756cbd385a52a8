/**
 * Requests to delete messages that have not arrived yet. Nodes copy messages from each other, so a node may
 * have the request before the message. The list is only kept in memory, since the message usually arrives with
 * one of the next polls.
 */
import type { BaseDecodedEnvelope } from './envelopes';

/** Limited, because other people's requests fill the list. */
const MOST_REQUESTS = 10_000;

const requests = new Set<string>();

/**
 * `message` is the hash of the message or, in direct chats, its date. `author` is missing if an admin of a group
 * has deleted the message, since they may delete everybody's messages.
 */
export function noteEarlyDeletion(source: string, message: string | number, author = ''): void {
  requests.add(describe(source, message, author));
  const [oldest] = requests;
  if (requests.size > MOST_REQUESTS) requests.delete(oldest);
}

/** Returns true if the message must not be stored, because its deletion has arrived before it. */
export function wasDeletedEarly(envelope: BaseDecodedEnvelope): boolean {
  const { source, sentAtMs, messageHash } = envelope;
  const author = envelope.getAuthor();
  return (
    requests.has(describe(source, sentAtMs, author)) ||
    requests.has(describe(source, messageHash, author)) ||
    requests.has(describe(source, messageHash, ''))
  );
}

const describe = (...parts: [source: string, message: string | number, author: string]) =>
  parts.join(' ');
