/** Measures common operations on a large database, compared with the same ones on an unencrypted file. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import Database from 'better-sqlite3';
import { close, initializeSql } from '../ts/node/database/lifecycle';
import { updateSchema } from '../ts/node/database/migrations/pellam_migrations';
import { sqlNode } from '../ts/node/database/sql';
import { initDbInstanceWith, releaseDbInstance } from '../ts/node/database/sql_instance';
import { findMedian, measureSync } from './measure';
import type { Row } from './row';
import {
  conversationIds,
  fillDatabase,
  MESSAGES,
  makeMessage,
  savedMessages,
} from './storage_data';

const KEY = '0123456789abcdef'.repeat(4);
/**
 * More rounds need more test data: the round picks a short conversation and, in one operation, the
 * message at 1,000 times its number, so up to 29,000 now.
 */
const ROUNDS = 30;
/**
 * Going over this limit adds a remark to the row, but doesn't stop the benchmark.
 */
const ALLOWED_MS = 20;
/**
 * The first conversation is the long one. The others are short, and each round uses a different
 * one, so that a round doesn't profit from data that the round before has just read.
 */
const [LONG, ...SHORT] = conversationIds;

/**
 * Gets the number of the round, so that both databases do exactly the same work in it.
 */
type Operation = (round: number) => unknown;

/** Operations during normal use. None of them may block the application noticeably. */
const EVERYDAY: Record<string, Operation> = {
  'save a message': round => sqlNode.saveMessage(makeMessage(MESSAGES + round, SHORT[round])),
  'save a stored message again with a change': round =>
    sqlNode.saveMessage({ ...savedMessages[round * 1000], errors: `${performance.now()}` }),
  'open a conversation of 160 messages': round => openWindow(SHORT[round]),
  'open a conversation of 20,000 messages': () => openWindow(LONG),
  'load all conversations with their unread counts': () => sqlNode.getAllConversations(),
  'search for "univers"': () => sqlNode.searchMessages('univers', 200),
  'search for "the", which most messages hold': () => sqlNode.searchMessages('the', 200),
  'create excerpts of 200 search results': () =>
    sqlNode.generateSnippetsForMessages(
      'the*',
      savedMessages.slice(-200).map(({ id }) => id),
    ),
  'save a conversation': round =>
    sqlNode.saveConversation({ id: conversationIds[round], type: 'private', active_at: round + 1 }),
  'list the calls': () => sqlNode.getCallLogEntries(300),
  'count what a contact wrote': () => sqlNode.getMessageCountByType(LONG, 'incoming'),
  'list the media of a conversation': () => sqlNode.getMessagesWithVisualMediaAttachments(LONG, 50),
  'look up 100 hashes': round =>
    sqlNode.getSeenMessagesByHashList(
      savedMessages.slice(round * 100, round * 100 + 100).map(({ messageHash }) => messageHash),
    ),
};

/**
 * Creates both databases in one folder, runs the everyday operations on them, and measures opening
 * last. Both must be closed before that, because `measureOpening` opens the same files again.
 */
export async function benchStorage(): Promise<Row[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-bench-'));
  try {
    const encrypted = await createEncrypted(folder);
    const plain = await createPlain(path.join(folder, 'plain.sqlite'));
    // The operations run one after another in the order of the record. What the first ones save is
    // there for the later ones, in both databases alike.
    const rows = Object.entries(EVERYDAY).map(([what, run]) =>
      compare(what, run, encrypted, plain),
    );
    encrypted.close();
    plain.close();
    return [...rows, await measureOpening(folder)];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function openWindow(conversationId: string) {
  return sqlNode.getMessagesByConversation(conversationId, { returnQuotes: true });
}

async function createEncrypted(configDir: string): Promise<Database.Database> {
  await initializeSql({ configDir, key: KEY });
  // Takes the connection out of the module's global state, so that `measure` can put either
  // database there.
  return fillDatabase(releaseDbInstance()!);
}

/** Creates an unencrypted database for comparison, with the same library. */
async function createPlain(filePath: string): Promise<Database.Database> {
  const db = new Database(filePath);
  // These settings influence what a write costs: the log, waiting for the disk, and overwriting
  // deleted data. If they differed from those of the encrypted database, the ratio would show more
  // than the price of encryption.
  for (const setting of ['journal_mode = WAL', 'synchronous = FULL', 'secure_delete = ON']) {
    db.pragma(setting);
  }
  // Creates the tables, which must exist before the data is filled in.
  await updateSchema(db, { communityDomain: '', formerCommunityAddress: '' });
  return fillDatabase(db);
}

/** Alternates between the two databases, so that other work of the machine slows down both. */
function compare(
  what: string,
  run: Operation,
  encrypted: Database.Database,
  plain: Database.Database,
): Row {
  const times = { ours: [] as number[], beside: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    times.ours.push(measure(encrypted, () => run(round)));
    times.beside.push(measure(plain, () => run(round)));
  }
  // The median ignores single slow rounds, such as one in which the log is written back to the
  // database.
  const [ours, beside] = [findMedian(times.ours), findMedian(times.beside)];
  const isSlow = ours > ALLOWED_MS ? `, more than the ${ALLOWED_MS} ms allowed` : '';
  return {
    what,
    ours: `${ours.toFixed(2)} ms${isSlow}`,
    beside: `${beside.toFixed(2)} ms without encryption`,
    ratio: ours / beside,
    aim: 3,
  };
}

/**
 * `sqlNode` works on the global database, so this puts the wanted one there for the call and takes
 * it out afterwards. The exchange happens outside the measured time. `run` must be synchronous, or
 * the database would be gone before the work is done.
 */
function measure(db: Database.Database, run: () => unknown): number {
  initDbInstanceWith(db);
  const tookMs = measureSync(run);
  releaseDbInstance();
  return tookMs;
}

/**
 * Opens each filled file five times, in turns. Closing comes after the time is taken, and it must
 * happen in every round, so that the next one really opens the file again.
 */
async function measureOpening(configDir: string): Promise<Row> {
  const times = { ours: [] as number[], beside: [] as number[] };
  for (let round = 0; round < 5; round++) {
    const start = performance.now();
    await initializeSql({ configDir, key: KEY });
    times.ours.push(performance.now() - start);
    close();

    const plainStart = performance.now();
    const plain = new Database(path.join(configDir, 'plain.sqlite'));
    // SQLite reads hardly anything when a file is opened, so a query is needed to make it do real
    // work.
    plain.prepare('SELECT COUNT(*) FROM messages').get();
    times.beside.push(performance.now() - plainStart);
    plain.close();
  }
  const [ours, beside] = [findMedian(times.ours), findMedian(times.beside)];
  return {
    what: 'open the database, with its checks and clean-up',
    ours: `${ours.toFixed(1)} ms`,
    beside: `${beside.toFixed(1)} ms to open a plain file and count its messages`,
    ratio: ours / beside,
  };
}
