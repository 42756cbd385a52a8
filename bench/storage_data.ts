/** 100,000 messages in 500 conversations, one of them much longer than the others. */
import { createHash } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { sqlNode } from '../ts/node/database/sql';
import { initDbInstanceWith, releaseDbInstance } from '../ts/node/database/sql_instance';
import type { StoredMessage } from '../ts/shared/sql_operations';

/**
 * Generates a fixed set of messages while the module loads and writes it into a database that the
 * caller supplies. The ids, hashes and texts come from hashes of counters, so each run works with
 * the same data. The constants and the word list stand above the arrays because building the
 * arrays already reads them. The fill removes indexes and triggers, saves messages in batches and
 * conversations one by one, and restores what it removed in between.
 */
export const MESSAGES = 100_000;
const CONVERSATIONS = 500;
const BATCH = 1000;
const WORDS =
  'the of and a to in he have it that for they with as not on she at by this we you do but from or which one would all will there say who make when can more if no man out other so what time up go about than into could state only new year some take come these know see use get like then first any work now may such give over think most even find day also after way many must look before great back through long where much should well people down own just because good each those feel seem how high too place little world university hello'.split(
    ' ',
  );

const us = makeId('us');
export const conversationIds = Array.from({ length: CONVERSATIONS }, (_, number) =>
  makeId(String(number)),
);

/**
 * Each fifth message goes to the first conversation, which gets 20,000. The other 80,000 are
 * spread by remainder, 200 for each position that is not a multiple of 5: message 7 goes to
 * position 7, and so does message 507.
 */
export const savedMessages = Array.from({ length: MESSAGES }, (_, number) =>
  makeMessage(number, conversationIds[number % 5 === 0 ? 0 : number % CONVERSATIONS]),
);

/** Always returns the same message for the same number. One in twenty is unread. */
export function makeMessage(number: number, conversationId: string) {
  const isOurs = number % 2 === 0;
  const hash = createHash('sha512').update(String(number)).digest();
  // Gives 5 to 34 words. Word n uses hash byte n + 1, so at most byte 34 of the 64 is read.
  const wordCount = 5 + (hash[0] % 30);
  const hex = hash.toString('hex');
  return {
    id: [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 28)].join('-'),
    conversationId,
    source: isOurs ? us : conversationId,
    type: isOurs ? 'outgoing' : 'incoming',
    body: Array.from({ length: wordCount }, (_, word) => pickWord(hash[word + 1])).join(' '),
    sent_at: 1_700_000_000_000 + number * 1000,
    received_at: 1_700_000_000_050 + number * 1000,
    unread: number > MESSAGES * 0.95 ? 1 : 0,
    sent: true,
    messageHash: hash.toString('base64'),
    expireTimer: 0,
    hasVisualMediaAttachments: number % 100 === 0 ? 1 : 0,
    ...(number % 200 === 0 && { callNotificationType: 'missed-call' }),
  } satisfies StoredMessage & { callNotificationType?: string };
}

/**
 * Fills the database with the application's own functions. Creates the indexes at the end, which is faster.
 */
export function fillDatabase(db: Database): Database {
  // The SQL must be read before anything is dropped, because dropping removes it from
  // sqlite_master. Indexes that SQLite makes for unique columns have no SQL there and cannot be
  // dropped, so they are left out.
  const indexes = db
    .prepare(
      `SELECT type, name, sql FROM sqlite_master WHERE tbl_name = 'messages' AND sql IS NOT NULL
        AND (type = 'index' OR name LIKE 'messages_on_%')`,
    )
    .all() as Array<{ type: string; name: string; sql: string }>;
  for (const { type, name } of indexes) db.exec(`DROP ${type} ${name}`);
  initDbInstanceWith(db);
  const pubKey = Buffer.from(us, 'hex').toString('base64');
  const ed25519KeyPair = { privateKey: new Uint8Array(64).fill(1) };
  sqlNode.createOrUpdateItem({ id: 'identityKey', value: { pubKey, ed25519KeyPair } });
  for (let start = 0; start < MESSAGES; start += BATCH) {
    sqlNode.saveMessages(savedMessages.slice(start, start + BATCH));
  }
  for (const { sql } of indexes) db.exec(sql);
  // The triggers were absent during the inserts, so the search index is built here in one pass
  // from the stored texts.
  db.exec(`INSERT INTO messages_fts(messages_fts) VALUES ('rebuild')`);
  for (const id of conversationIds) {
    sqlNode.saveConversation({ id, type: 'private', active_at: 1, isApproved: true });
  }
  releaseDbInstance();
  return db;
}

/**
 * Gives 66 characters: the prefix and 64 hex digits. Equal seeds give equal ids.
 */
function makeId(seed: string): string {
  return `05${createHash('sha256').update(seed).digest('hex')}`;
}

/**
 * Chooses a word. As in real texts, some words are much more common than others: the first ones of the list.
 */
function pickWord(byte: number): string {
  // Squaring moves the choice towards the start: byte 128 gives 0.25, so half of the byte values
  // fall into the first quarter of the list. Byte 255 gives about 0.99, so the index stays below
  // the length.
  return WORDS[Math.floor((byte / 256) ** 2 * WORDS.length)];
}
