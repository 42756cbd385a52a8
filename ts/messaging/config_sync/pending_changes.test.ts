/*
 * Feeds made-up network replies to the functions that find out which changes were stored, and
 * compares the hashes they return. Replies belong to ciphertexts by position, counted across all
 * messages, so each row lists them in the order of its parts.
 */
import { expect, test } from 'vitest';
import {
  batchResultsToGroupSuccessfulChange,
  batchResultsToUserSuccessfulChange,
  type PendingChangeMessage,
} from './pending_changes';

const PART = Uint8Array.of(1);
const [KEYS, INFO, MEMBERS] = [12, 13, 14];

/**
 * Keys carry no seqno. The others reuse their namespace as seqno, so a mix-up between messages
 * would show in the result.
 */
const push = (namespace: number, ...ciphertexts: Uint8Array[]): PendingChangeMessage =>
  namespace === KEYS ? { namespace, ciphertexts } : { namespace, ciphertexts, seqno: namespace };
/**
 * The hash may be of any type, so that a row can return the number 5, which must count as not
 * stored.
 */
const stored = (hash: unknown, code = 200) => ({ code, body: { hash } });

test.each([
  ['no response', [push(INFO, PART)], null, []],
  ['no response for one part', [push(INFO, PART, PART)], [stored('a')], []],
  [
    'a refused part',
    [push(INFO, PART), push(MEMBERS, PART)],
    [stored('a', 401), stored('b')],
    ['b'],
  ],
  ['no hash returned', [push(INFO, PART), push(MEMBERS, PART)], [stored('a'), stored(5)], ['a']],
  ['an empty part', [push(INFO, new Uint8Array())], [stored('a')], []],
  [
    'everything stored',
    [push(KEYS, PART), push(INFO, PART, PART), push(MEMBERS, PART)],
    ['a', 'b', 'c', 'd'].map(hash => stored(hash)),
    ['a', 'b', 'c', 'd'],
  ],
])(
  'marks a change of a group as uploaded only if the network has stored all its parts: %s',
  (_, messages, replies, hashes) => {
    const changes = { messages, allOldHashes: new Set<string>() };
    const successful = batchResultsToGroupSuccessfulChange(replies, changes);
    expect(successful.map(({ messageHash }) => messageHash)).toEqual(hashes);
    for (const { pushed } of successful) {
      const { namespace } = pushed;
      expect(pushed).toEqual(namespace === KEYS ? { namespace } : { namespace, seqno: namespace });
    }
    // The same replies give nothing here, because this function looks only for the namespaces of
    // our own configuration.
    expect(batchResultsToUserSuccessfulChange(replies, changes)).toEqual([]);
  },
);
