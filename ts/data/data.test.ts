/*
 * Runs the page's data functions against a database and an attachments folder on disk that are set
 * up before each test and removed after it. Calls made through `Data` pass through the conversion
 * of records and the job channel before the main process answers them, so the expectations show
 * what survives the whole round trip. The tests look at the stored records and also at the files
 * that belong to them, because removing a record has to remove its files too. The last test
 * replaces one handler of the main process to make a step fail on purpose.
 */
import { readdirSync, utimesSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { eraseUserData } from '../node/erase_user_data';
import type { StoredMessage } from '../shared/sql_operations';
import { attachmentFolder } from './attachment_folder';
import { Data } from './data';
import { Storage } from './storage';
import {
  type ConnectedDatabase,
  connectDatabase,
  setTestCallbacks,
} from './testing/connect_database';
import { makeTestAccount, saveTestAccount } from './testing/test_account';

const ATTACHMENT_KEY = 'local_attachment_encrypted_key';

let database: ConnectedDatabase;
let ourId: string;
let friendId: string;

/**
 * Stands for the callback that saving or updating messages triggers. The tests count its calls to
 * check that a batch triggers it once and not once for each message.
 */
const checkExpiringMessages = vi.fn();

beforeEach(async () => {
  database = await connectDatabase();
  ourId = (await saveTestAccount(1)).accountId;
  friendId = (await makeTestAccount(2)).accountId;
  // Resets the call count, so that the exact numbers expected in a test start from zero.
  vi.clearAllMocks();
  setTestCallbacks({ checkExpiringMessages });
});

afterEach(() => database.remove());

/**
 * `members` is spread last, so it can replace any default, as the mention does with its body. The
 * default body contains the id, which lets a search for "body of sec" match only the message
 * `second`.
 */
function makeMessage(id: string, sentAt: number, members?: Partial<StoredMessage>): StoredMessage {
  const body = `body of ${id}`;
  return { id, conversationId: friendId, source: friendId, sent_at: sentAt, body, ...members };
}

/**
 * Turns null into undefined instead of throwing, so a missing list fails the comparison with a
 * readable difference.
 */
const idsOf = (messages: Array<{ id: string }> | null) => messages?.map(({ id }) => id);

test('saves, loads and removes conversations with their files', async () => {
  const active_at = Number.NEGATIVE_INFINITY;
  // Must be read before saving: `saveConversation` replaces −Infinity with the current time, which
  // then cannot be earlier than this value.
  const before = Date.now();
  const avatars = { avatarInProfile: 'a/avatar', fallbackAvatarInProfile: 'a/fallback' };
  const files = Object.values(avatars);
  for (const file of files) await attachmentFolder.writeFile(file, Uint8Array.of(1));
  const record = {
    id: friendId,
    type: 'private',
    active_at,
    isApproved: true,
    ...avatars,
  } as const;
  // Passes a copy because saving changes its argument: `isApproved` becomes 1 and `active_at`
  // becomes a time.
  await Data.saveConversation({ ...record });
  // This one unread message with our id after an @ accounts for both `unreadCount: 1` and
  // `mentionedUs: true` below.
  await Data.saveMessage(makeMessage('mention', 1, { body: `@${ourId}`, unread: 1 }));

  const [conversation] = await Data.getAllConversations();
  expect(conversation).toMatchObject({ id: friendId, isApproved: true, unreadCount: 1 });
  expect(conversation).toHaveProperty(
    'active_at',
    expect.toSatisfy(time => time >= before),
  );
  expect(await Data.fetchConvoMemoryDetails(friendId)).toMatchObject({ mentionedUs: true });

  // An unknown id makes `removeConversation` return before it deletes anything, so both files must
  // still exist afterwards.
  await Data.removeConversation('unknown');
  expect(await Promise.all(files.map(attachmentFolder.hasFile))).toEqual([true, true]);
  await Data.removeConversation(friendId);
  expect(await Promise.all(files.map(attachmentFolder.hasFile))).toEqual([false, false]);
  expect(await Data.getConversationById(friendId)).toBeUndefined();
});

test('saves, finds and removes messages with their files', async () => {
  await Data.saveMessage(makeMessage('first', 1, { serverId: 7, sent: true, unread: 1 }));
  expect(checkExpiringMessages).toHaveBeenCalledOnce();
  await Data.saveMessages([makeMessage('second', 2), makeMessage('third', 3)]);
  // One call came from the single save and one from the batch of two messages.
  expect(checkExpiringMessages).toHaveBeenCalledTimes(2);

  // Flags of messages come back as the numbers that were stored, whereas `isApproved` of a
  // conversation comes back as a boolean.
  expect(await Data.getMessageById('first')).toMatchObject({ sent: 1, unread: 1 });
  const stored = await Data.getMessageByServerId(friendId, 7);
  expect(stored?.id).toBe('first');
  const changed = { ...stored!, skipTimerInit: true };
  await Data.saveMessage(changed);
  expect(await Data.getMessageById('first')).not.toHaveProperty('skipTimerInit');

  const newest = { conversationId: friendId, limit: 1 };
  expect(idsOf(await Data.getLastMessagesByConversation(newest))).toEqual(['third']);
  expect(idsOf(await Data.getUnreadByConversation(friendId, 5))).toEqual(['first']);
  const found = await Data.getMessagesBySenderAndSentAt([{ source: friendId, timestamp: 2 }]);
  expect(idsOf(found)).toEqual(['second']);
  // The result is sorted before comparing, so this checks which messages are in the window but not
  // their order.
  const window = await Data.getMessagesByConversation(friendId, { messageId: 'second' });
  expect(idsOf(window.messages)?.sort()).toEqual(['first', 'second', 'third']);
  expect(window).toMatchObject({ firstUnreadMessageId: 'first', oldestMessageId: 'first' });

  expect(idsOf(await Data.searchMessages('body of sec', 10))).toEqual(['second']);
  const snippets = await Data.generateSnippetsForMessages('second', ['second']);
  expect(snippets.second).toContain('<<left>>second<<right>>');

  // Covers three cases at once: a changed flag, an option that must not be stored, and a message
  // that does not exist.
  const changes = [
    { id: 'first', sent: false, skipTimerInit: true },
    { id: 'none', unread: 0 },
  ];
  const [first, ...others] = await Data.updateMessages(changes);
  // The merged record keeps the fields that were not passed, such as the body and `unread: 1`,
  // while `sent` is now 0. The unknown id yields no record, so `others` is empty.
  expect([first, others]).toEqual([
    makeMessage('first', 1, { serverId: 7, sent: 0 as never, unread: 1 }),
    [],
  ]);
  // The calls are the first save, the batch, the second save of `first` and the update, which
  // counts because it returned one merged record.
  expect(checkExpiringMessages).toHaveBeenCalledTimes(4);

  await Data.removeMessage('first');
  // Removing a message that is already gone must not reject.
  await Data.removeMessage('first');
  expect(await Data.getMessageById('first')).toBeNull();
});

test('returns null, undefined or an empty list for missing records', async () => {
  expect(await Data.getMessageById('none')).toBeNull();
  expect(await Data.getItemById('none')).toBeNull();
  expect(await Data.getMessagesById(['none'])).toEqual([]);
  expect(await Data.getMessagesBySenderAndSentAt([{ source: 'a', timestamp: 1 }])).toEqual([]);
  expect(await Data.getMessagesByConvoIdAndSentAt([{ convoId: 'a', sentAt: 1 }])).toEqual([]);
  expect(await Data.getOldestMessageIdInConversation('none')).toBeNull();
  // Without a stored item there is no text to parse, so the result is null and not an empty list.
  expect(await Data.getSnodePoolFromDb()).toBeNull();
});

test('creates the key for attachment files if it is missing, and never replaces it', async () => {
  await Storage.put(ATTACHMENT_KEY, '');
  await Data.generateAttachmentKeyIfEmpty();
  const key = Storage.get<string>(ATTACHMENT_KEY);
  // The key has 32 random bytes, each written as two hexadecimal digits, which gives 64
  // characters.
  expect(key).toMatch(/^[0-9a-f]{64}$/);
  await Data.generateAttachmentKeyIfEmpty();
  // Reads the item through the database this time, so the key must have been stored there and must
  // have survived the second call.
  expect((await Data.getItemById(ATTACHMENT_KEY))?.value).toBe(key);
});

test('the clean-up deletes only old files that no message and no conversation uses', async () => {
  const folder = path.join(database.userDataPath, 'attachments.noindex');
  // Each of these paths is used below by a different field of a message or conversation. A field
  // that the clean-up overlooked would show up as a deleted file.
  const named = ['a/file', 'a/thumbnail', 'b/screenshot', 'c/preview', 'd/avatar', 'd/fallback'];
  for (const name of [...named, 'e/orphan', 'e/new']) {
    await attachmentFolder.writeFile(name, Uint8Array.of(1));
    // Sets the file times to one second after the start of 1970, which makes the files old.
    // `e/new` keeps its current time and must therefore survive although nothing uses it.
    if (name !== 'e/new') utimesSync(path.join(folder, name), 1, 1);
  }
  const [file, thumbnail, screenshot, preview, avatarInProfile, fallbackAvatarInProfile] = named;
  const attachment = {
    path: file,
    thumbnail: { path: thumbnail },
    screenshot: { path: screenshot },
  };
  // The second message has `hasAttachments: 0` but still owns a preview picture, so the clean-up
  // cannot rely on that flag to find files in use.
  await Data.saveMessages([
    makeMessage('attachment', 1, { hasAttachments: 1, attachments: [attachment] }),
    makeMessage('preview only', 2, {
      hasAttachments: 0,
      preview: [{ url: 'u', image: { path: preview } }],
    }),
  ]);
  const avatars = { avatarInProfile, fallbackAvatarInProfile };
  await Data.saveConversation({ id: friendId, type: 'private', ...avatars });

  await Data.cleanupOrphanedAttachments();
  const left = await Promise.all([...named, 'e/orphan', 'e/new'].map(attachmentFolder.hasFile));
  // The six used files remain, the old orphan is gone and the new one is still there.
  expect(left).toEqual([...named.map(() => true), false, true]);
});

test('deleting all data can be repeated if a step after removing the database has failed', async () => {
  let failures = 1;
  database.main.handle('erase-user-data', () => {
    // The first call compares 1 with 0 and throws. The second compares 0 with 0 and goes on to
    // erase the data.
    if (failures-- > 0) throw new Error('config.json is busy');
    eraseUserData(database.userDataPath);
  });
  await attachmentFolder.writeFile('a/file', Uint8Array.of(1));
  // The second run repeats all three steps, so closing and removing must also succeed when the
  // database is already gone.
  const wipe = async () => {
    await Data.close();
    await Data.removeDB();
    await Data.eraseUserData();
  };
  // Has to come before `wipe`, because after `close` only `close` and `removeDB` are still
  // accepted as database operations.
  await Data.removeAll();
  await expect(wipe()).rejects.toThrow('config.json is busy');
  await wipe();
  // The listing is recursive, so a single entry means that the `sql` folder itself is empty.
  expect(readdirSync(database.userDataPath, { recursive: true })).toEqual(['sql']);
});
