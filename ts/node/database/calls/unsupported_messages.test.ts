/*
 * Runs the store of unsupported messages against a database made from a template. The tests fill
 * the table with rows from `makeRow`, change it through the store or by deleting chat messages,
 * and compare the hashes that remain. The second and third tests don't clear the table themselves,
 * so they need an empty one when they begin.
 */
import { expect, test } from 'vitest';
import type { NewUnsupportedMessage } from '../../../shared/sql_operations';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import { removeAllMessagesInConversation } from './erase_conversation';
import { removeMessage } from './remove_messages';
import { saveMessages } from './save_messages';
import { FRIEND, GROUP, makeMessage, OUR_ID } from './testing';
import {
  enforceUnsupportedMessageBudgetWith,
  unsupportedMessageData as store,
} from './unsupported_messages';

/** How much a row with one byte of data counts towards the size limit. */
const ROW = 257;

const database = renew(openTemplateDatabase, 'remove');

/**
 * Sorting by id makes the result show the position of the rows as well as their presence.
 */
const getHashes = () =>
  database.db.prepare('SELECT hash FROM unsupported_message ORDER BY id').pluck().all();

/**
 * Creates an unsupported message. If `hash` begins with "u", its type is unknown, otherwise its format is
 * newer.
 */
function makeRow(
  hash: string,
  members: Partial<NewUnsupportedMessage> = {},
): NewUnsupportedMessage {
  // `members` comes last so that it overrides the defaults.
  return {
    hash,
    kind: hash.startsWith('u') ? 'unknownType' : 'newerFormat',
    swarm_public_key: OUR_ID,
    namespace: 0,
    sender: null,
    sent_timestamp_ms: null,
    server_timestamp_ms: 1,
    server_expiry_ms: null,
    data: new Uint8Array(1),
    placeholder_message_id: null,
    expires_at_ms: null,
    received_at_ms: 1,
    last_attempt_version: '1.0',
    ...members,
  };
}

test('if unsupported messages take up too much space, removes the oldest ones, first those in a newer format', () => {
  // In the third case the rows take up 1028 bytes and the limit is 385.5. Both newer-format rows
  // go first, which leaves 514, then u1, which leaves 257. In the last case only the row count
  // matters: 3 - 2 = 1, so n1 goes.
  const cases: Array<
    [string[], Parameters<typeof enforceUnsupportedMessageBudgetWith>[1], string[]]
  > = [
    [['n1', 'n2', 'n3'], { maxBytes: 2 * ROW }, ['n2', 'n3']],
    [['u1', 'n1', 'u2', 'n2'], { maxBytes: 3 * ROW }, ['u1', 'u2', 'n2']],
    [['u1', 'n1', 'u2', 'n2'], { maxBytes: 1.5 * ROW }, ['u2']],
    [['n1', 'u1', 'n2', 'n3'], { maxNewerFormatRows: 2 }, ['u1', 'n2', 'n3']],
  ];
  for (const [hashes, limits, left] of cases) {
    database.db.exec('DELETE FROM unsupported_message');
    for (const hash of hashes) store.insertUnsupportedMessage(makeRow(hash));
    // With batches of one, eviction stops at the first row that brings the total within the limit.
    // Larger batches could remove more than the cases expect.
    enforceUnsupportedMessageBudgetWith(database.db, { evictionBatchSize: 1, ...limits });
    expect(getHashes()).toEqual(left);
  }
});

test('stores an unsupported message only once, and in its old position if it is removed and stored again', () => {
  expect(['u1', 'u2', 'u1'].map(hash => store.insertUnsupportedMessage(makeRow(hash)))).toEqual([
    true,
    true,
    false,
  ]);
  const [first] = store.getUnknownTypeUnsupportedMessagesToReprocess('2.0', 0, 1);
  expect(first).toMatchObject({ hash: 'u1', last_attempt_version: '1.0' });
  store.removeUnsupportedMessageById(first.id);
  // `first` still has its id, so the row returns ahead of u2 and not at the end.
  store.insertUnsupportedMessage({ ...first, last_attempt_version: '2.0' });
  expect(getHashes()).toEqual(['u1', 'u2']);
  // u1 now carries version 2.0, so only u2 is left to try.
  expect(store.getUnknownTypeUnsupportedMessagesToReprocess('2.0', 0, 5)).toHaveLength(1);
  store.insertUnsupportedMessage(makeRow('n1'));
  expect(['2.0', '2.0'].map(store.markNewerFormatUnsupportedMessagesAttempted)).toEqual([1, 0]);
});

test('deletes an unsupported message when its placeholder in the chat is deleted, when its sender deletes it, and when it expires', async () => {
  const [first, second, third] = [
    makeMessage(),
    makeMessage(),
    makeMessage({ conversationId: GROUP }),
  ];
  saveMessages([first, second, third]);
  const sent = { sender: FRIEND, sent_timestamp_ms: 5 };
  for (const row of [
    makeRow('u1', { placeholder_message_id: first.id }),
    makeRow('u2', { placeholder_message_id: second.id }),
    makeRow('u3', { placeholder_message_id: third.id }),
    makeRow('u4', sent),
    makeRow('u5', { ...sent, sent_timestamp_ms: 6 }),
    makeRow('u6', { expires_at_ms: 1000 }),
  ]) {
    store.insertUnsupportedMessage(row);
  }
  removeMessage(first.id);
  expect(getHashes()).toEqual(['u2', 'u3', 'u4', 'u5', 'u6']);
  removeAllMessagesInConversation(FRIEND);
  // u4 is from FRIEND too, but it has no placeholder in the deleted conversation, so it stays.
  expect(getHashes()).toEqual(['u3', 'u4', 'u5', 'u6']);
  store.removeUnsupportedMessagesBySenderAndSentTimestamp(FRIEND, 5);
  expect(getHashes()).toEqual(['u3', 'u5', 'u6']);
  store.setUnsupportedMessageExpiry('u5', 1001);
  // The limit is inclusive: u6 expires at exactly 1000 and goes, while u5 at 1001 stays.
  store.enforceUnsupportedMessageLimits(1000);
  expect(getHashes()).toEqual(['u3', 'u5']);
  store.setUnsupportedMessagePlaceholder('u5', 'message');
  store.removeUnsupportedMessagesByPlaceholderIds(['message', third.id]);
  expect(getHashes()).toEqual([]);
});
