/**
 * Stores requests to delete messages that have not arrived yet, so that these are dropped when they arrive. A
 * node may return a request before its message. The list is only kept in memory, since the message usually
 * arrives with one of the next polls.
 */
import type { BaseDecodedEnvelope } from './envelopes';

/** How many requests are stored. There is a limit, because other people send them. */
const MOST_REQUESTS = 10_000;

const requests = new Set<string>();

/**
 * Stores a request to delete a message that has not arrived yet. `message` is the message's hash or, in
 * direct chats, its date. With `author`, only a message by this person is deleted. Requests from a group's
 * admin have no `author`, because they may delete any message.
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
