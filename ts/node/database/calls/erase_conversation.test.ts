/*
 * Checks that clearing a conversation hides its messages at once, while their rows, search entries
 * and files are deleted in the background. Most tests start an erasure without waiting for it,
 * check right away what the queries return, and then poll until the rows are gone. Meanwhile they
 * restart, move a message, add files late or delete all data. The database variable is assigned
 * again after a restart, so that afterEach removes the one that is open.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { StoredMessage } from '../../../shared/sql_operations';
import { openTemplateDatabase, type TemplateDatabase } from '../../testing/template_database';
import { assertGlobalInstance, closeDbInstance } from '../sql_instance';
import { getCallLogEntries } from './call_log';
import { getMessageCount, getMessageCountByType } from './count_messages';
import {
  continueErasing,
  exceptErased,
  removeAllMessagesInConversation,
} from './erase_conversation';
import {
  filterAlreadyFetchedOpengroupMessage,
  getMessageById,
  getMessageByServerId,
  getMessagesByConvoIdAndSentAt,
  getMessagesBySenderAndSentAt,
  getMessagesBySentAt,
  getOutgoingNeitherSentNorFailed,
} from './find_messages';
import { getSeenMessagesByHashList } from './message_hashes';
import { fetchConvoMemoryDetails } from './read_state';
import { removeAll } from './remove_all';
import { removeAllMessagesInConversationSentBefore, removeMessagesByIds } from './remove_messages';
import { saveMessage, saveMessages, updateMessages } from './save_messages';
import { searchMessages } from './search';
import { FRIEND, GROUP, getIds, makeMessage, saveOurKeys } from './testing';
import { getMessagesByConversation } from './timeline';

const FILE = 'ab/picture';

let database: TemplateDatabase;
beforeEach(async () => {
  database = await openTemplateDatabase();
  saveOurKeys();
});
afterEach(() => database.remove());

test('checking whether a message is being erased does not read all messages of its author', () => {
  // Deleting the file takes a moment, so the conversation is not erased yet when the query is planned.
  saveMessages([makeMessage({ attachments: [{ path: FILE } as never] })]);
  removeAllMessagesInConversation(FRIEND);
  const query = `SELECT id FROM messages WHERE sent_at = 1 ${exceptErased('messages.rowid')}`;
  const plan = assertGlobalInstance().prepare(`EXPLAIN QUERY PLAN ${query}`).all();
  // The marks of erased conversations must be looked up by conversation. The pattern can't cross a
  // quote, so it stays within one step of the plan.
  expect(JSON.stringify(plan)).toMatch(/SEARCH mark USING [^"]*\(conversationId=\?/);
});

test('hides the messages of a cleared conversation at once and erases them after a restart', async () => {
  const filePath = path.join(database.configDir, 'attachments.noindex', FILE);
  mkdirSync(path.dirname(filePath), { recursive: true });
  writeFileSync(filePath, 'picture');
  // FRIEND gets 1001 messages and GROUP one. Number 9 is a missed call, so that the call log has
  // something to hide, and number 999 holds the only 'treasure', whose traces in the index are
  // counted later.
  saveMessages([
    makeMessage({ attachments: [{ path: FILE } as never] }),
    ...Array.from({ length: 1000 }, (_, number) =>
      makeMessage({
        sent_at: number,
        unread: 1,
        body: `secret ${number === 999 ? 'treasure' : number}`,
        ...(number === 9 && { callNotificationType: 'missed-call' }),
      }),
    ),
    makeMessage({ conversationId: GROUP, body: 'secret of others' }),
  ]);

  // An unsent message must not go out after its conversation was cleared, so the queries below
  // must not find it, nor may an update bring it back.
  const unsent = makeMessage({ type: 'outgoing', sent: false, sent_at: 9000 });
  saveMessage(unsent);
  removeAllMessagesInConversation(FRIEND);
  // Sent at 1, earlier than most of the cleared messages, so hiding can't go by the time of
  // sending.
  const answer = makeMessage({ body: 'a new secret', sent_at: 1 });
  saveMessage(answer);
  const expectOnlyAnswer = () => {
    const { messages, mostRecentMessageId } = getMessagesByConversation(FRIEND);
    expect([getIds(messages), mostRecentMessageId]).toEqual([[answer.id], answer.id]);
    expect(searchMessages('secret', 50)).toHaveLength(2);
    expect(fetchConvoMemoryDetails(FRIEND)).toMatchObject({ unreadCount: 0, mentionedUs: false });
    expect(getMessageCountByType(FRIEND, 'incoming')).toBe(1);
    expect(getCallLogEntries()).toEqual([]);
    expect(getMessageById(unsent.id)).toBeNull();
    expect(updateMessages([{ id: unsent.id, sent: true }])).toEqual([]);
    expect(getOutgoingNeitherSentNorFailed(0)).toEqual([]);
  };
  expectOnlyAnswer();
  // The word is still in the index: so far the messages are only hidden.
  expect(countRowsWith('treasure')).toBe(1);

  // Restarts before the background work is done. The messages must stay hidden even before
  // continueErasing runs, so the database itself has to record what was cleared.
  closeDbInstance();
  database = await openTemplateDatabase(database.configDir);
  expectOnlyAnswer();
  void continueErasing();
  await expect.poll(getMessageCount).toBe(2);
  await expect.poll(() => countRowsWith('treasure')).toBe(0);
  expectOnlyAnswer();
  expect(existsSync(filePath)).toBe(false);
  // With rank 1, FTS5 also compares the index with the table that holds its content, and throws if
  // they differ.
  database.db.exec(`INSERT INTO messages_fts(messages_fts, rank) VALUES ('integrity-check', 1)`);
});

test('ignores messages that are being erased, so that a user who rejoins the conversation receives them again', () => {
  const old = makeMessage({
    ...{ sent_at: 7, serverTimestamp: 7, serverId: 3, messageHash: 'hash' },
    attachments: [{ path: FILE } as never],
  });
  saveMessage(old);
  const posts = [{ sender: FRIEND, serverTimestamp: 7 }];
  // Each number is 1 if the old message is found. The filter returns the posts that we don't have
  // yet, so a known post gives 1 - 0 = 1 and an unknown one 1 - 1 = 0.
  const find = () => [
    getSeenMessagesByHashList(['hash']).length,
    posts.length - filterAlreadyFetchedOpengroupMessage(posts).length,
    getMessagesBySentAt(7).length,
    getMessagesBySenderAndSentAt([{ source: FRIEND, timestamp: 7 }]).length,
    getMessagesByConvoIdAndSentAt([{ convoId: FRIEND, sentAt: 7 }]).length,
  ];
  expect(find()).toEqual([1, 1, 1, 1, 1]);
  // Clearing adds a row of its own to the messages table until the erasing has ended, so the count
  // below is 2 for one message.
  removeAllMessagesInConversation(FRIEND);
  // The message is still stored, because its file is deleted first.
  expect(getMessageCount()).toBe(2);
  expect(find()).toEqual([0, 0, 0, 0, 0]);
  // Only the id differs. The lookup by server id must return this message although the old row has
  // the same number.
  const again = { ...old, id: 'received again' };
  saveMessage(again);
  expect(getMessageByServerId(FRIEND, 3)).toEqual(again);
});

test('keeps messages that move into a conversation while its earlier messages are being erased', async () => {
  const moved = makeMessage({ conversationId: `15${'a'.repeat(64)}`, body: 'moved' });
  // The moved message is saved before the 5000 others, so it must not be erased merely because its
  // row is older than the clearing.
  saveMessages([moved, ...Array.from({ length: 5000 }, () => makeMessage({ body: 'old' }))]);
  removeAllMessagesInConversation(FRIEND);
  saveMessage({ ...moved, conversationId: FRIEND });
  const find = () => getIds(getMessagesByConversation(FRIEND).messages);
  expect(find()).toEqual([moved.id]);
  await expect.poll(getMessageCount).toBe(1);
  expect(find()).toEqual([moved.id]);
  expect(searchMessages('moved', 50)).toHaveLength(1);
});

test('deletes a file that arrives while its message is being erased', async () => {
  const folder = path.join(database.configDir, 'attachments.noindex');
  const write = (name: string) => {
    mkdirSync(path.join(folder, 'ab'), { recursive: true });
    writeFileSync(path.join(folder, 'ab', name), 'picture');
    return { path: `ab/${name}` } as never;
  };
  // The limit is in seconds but sent_at in milliseconds, so 1 means 1000, which is after the
  // messages sent at 1.
  const erase = {
    clear: ([{ conversationId }]) => removeAllMessagesInConversation(conversationId),
    delete: messages => removeMessagesByIds(getIds(messages)),
    'delete all before': ([{ conversationId }]) =>
      removeAllMessagesInConversationSentBefore({ conversationId, deleteBeforeSeconds: 1 }),
  } satisfies Record<string, (messages: StoredMessage[]) => unknown>;
  for (const [how, run] of Object.entries(erase)) {
    const messages = Array.from({ length: 30 }, (_, index) =>
      makeMessage({ sent_at: 1, attachments: [write(`${how} ${index}`)] }),
    );
    saveMessages(messages);
    const done = run(messages);
    for (const { id } of messages) {
      // The file is written before the update, while the erasing may still be running. If the
      // update finds no message, the test deletes the file; otherwise the erasing must do it.
      const preview = [{ image: write(`late ${how} ${id}`) }] as never;
      // A download deletes its own file if its message was erased in the meantime.
      if (updateMessages([{ id, preview }]).length === 0)
        rmSync(path.join(folder, 'ab', `late ${how} ${id}`));
    }
    await done;
    await expect.poll(getMessageCount).toBe(0);
    await expect.poll(() => readdirSync(path.join(folder, 'ab'))).toEqual([]);
  }
});

test.each([
  ['with files', [{ path: FILE } as never]],
  ['without files', []],
])(
  'keeps the messages of the next account if all data is deleted while a conversation %s is being erased',
  async (_, attachments) => {
    // So many messages keep the erasing busy, so that removeAll comes in the middle of it.
    saveMessages(Array.from({ length: 3000 }, () => makeMessage({ attachments })));
    removeAllMessagesInConversation(FRIEND);
    removeAll();
    saveOurKeys();
    const message = makeMessage();
    saveMessages([message, makeMessage({ conversationId: GROUP })]);
    // Erase another conversation, too, to find out when the erasing has ended.
    removeAllMessagesInConversation(GROUP);
    // The message in GROUP is erased and the one from FRIEND stays. If the earlier erasing went
    // on, it would delete that one too, and the count would reach 0.
    await expect.poll(getMessageCount).toBe(1);
    expect(getIds(getMessagesByConversation(FRIEND).messages)).toEqual([message.id]);
  },
);

/** Counts rows with this word in the pages of the search index. */
function countRowsWith(word: string): unknown {
  // Searches the raw bytes, because a normal search wouldn't show leftovers. The index shortens a
  // word that begins like the one before it, so use words with a distinct beginning.
  const query = 'SELECT count(*) FROM messages_fts_data WHERE instr(block, CAST(? AS BLOB))';
  return database.db.prepare(query).pluck().get(word);
}
