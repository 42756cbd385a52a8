/*
 * Upgrades in-memory databases from older schema versions and checks what becomes of their rows. A
 * test creates the schema at a chosen version, fills it through `insert` or `insertRecord` in the
 * layout of that version, runs `updateSchema` and reads the tables or configuration dumps back.
 * `createWithCommunities` and `createWithAccount` build larger starting points that several tests
 * use. Each call returns a database of its own, which lets the tests run concurrently.
 */
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import {
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  UserConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { getItemById } from '../calls/items';
import { updateSchema } from './pellam_migrations';
import { createSchema } from './vessa_migrations';
import { getVessaSchemaVersion } from './vorn_schema';

/**
 * The hosts in `OLD_SERVER` and `NEW_SERVER` must equal these two values, or the upgrade would not
 * recognise the rooms as belonging to the moved server.
 */
const CONTEXT = { communityDomain: 'open.example', formerCommunityAddress: '192.0.2.7' };
const OLD_SERVER = 'http://192.0.2.7';
const NEW_SERVER = 'https://open.example';

type Row = Record<string, unknown>;

/** Creates a database with this schema version. */
function createAtVersion(version: number): Database.Database {
  const db = new Database(':memory:');
  createSchema(db, version);
  return db;
}

function insert(db: Database.Database, table: string, row: Row) {
  const names = Object.keys(row);
  // Quoted because a column such as `left` has the name of an SQL keyword.
  const columns = names.map(name => `"${name}"`);
  // Both arrays turn into comma-separated lists inside the template. The values are bound by the
  // same names, so the order of the keys does not matter.
  db.prepare(`INSERT INTO ${table}(${columns}) VALUES (${names.map(name => `@${name}`)})`).run(row);
}

/** Inserts the record as JSON, and some of its properties as columns. */
function insertRecord(db: Database.Database, table: string, record: Row, columns: string[]) {
  // The driver cannot bind booleans, so properties such as `isPinned: true` must be left out of
  // `columns` and stay in the JSON record only.
  const repeated = Object.fromEntries(columns.map(name => [name, record[name]]));
  insert(db, table, { ...repeated, json: JSON.stringify(record) });
}

function readConversations(db: Database.Database): Map<string, Row> {
  const rows = db.prepare('SELECT * FROM conversations').all() as Row[];
  return new Map(rows.map(row => [row.id as string, row]));
}

function readMessageHomes(db: Database.Database): Row {
  const rows = db
    .prepare(`SELECT id, conversationId, json ->> '$.conversationId' AS inRecord FROM messages`)
    .all() as Row[];
  // The conversation id is stored twice, in a column and in the record. A migration that changes
  // only one of them fails here, in whichever test calls this.
  for (const row of rows) expect(row.inRecord).toBe(row.conversationId);
  return Object.fromEntries(rows.map(row => [row.id, row.conversationId]));
}

test.concurrent('removes the old prefix from the ids of groups and keeps their messages', async () => {
  const db = createAtVersion(8);
  const addGroup = (id: string, messages: number) => {
    insertRecord(db, 'conversations', { id, type: 'group', name: id }, ['id', 'type', 'name']);
    for (let index = 0; index < messages; index++) {
      // The id keeps the original group id, so the result shows where a message came from after it
      // has moved.
      const message = { id: `${id} ${index}`, conversationId: id };
      insertRecord(db, 'messages', message, ['id', 'conversationId']);
    }
  };
  // Covers a group without a twin, one with more messages than its twin, and one with equally
  // many. For `05larger` the count is 2 against 1, so the row with the prefix survives. For
  // `05smaller` it is 1 against 1, and the row without the prefix does. The names expected below
  // still show which row was kept.
  addGroup('__lexward_group__!05alone', 1);
  addGroup('__lexward_group__!05larger', 2);
  addGroup('05larger', 1);
  addGroup('__lexward_group__!05smaller', 1);
  addGroup('05smaller', 1);

  await updateSchema(db, CONTEXT);
  const names = [...readConversations(db).values()].map(row => [row.id, row.displayNameInProfile]);
  expect(names.sort()).toEqual([
    ['05alone', '__lexward_group__!05alone'],
    ['05larger', '__lexward_group__!05larger'],
    ['05smaller', '05smaller'],
  ]);
  expect(readMessageHomes(db)).toEqual({
    '__lexward_group__!05alone 0': '05alone',
    '__lexward_group__!05larger 0': '05larger',
    '__lexward_group__!05larger 1': '05larger',
    '05larger 0': '05larger',
    '__lexward_group__!05smaller 0': '05smaller',
    '05smaller 0': '05smaller',
  });
});

function createWithCommunities() {
  const db = createAtVersion(23);
  // `lobby` exists only at the old address and just moves. `news` exists at both, so after the
  // move two conversations and two rooms compete for one id and must be merged.
  const rooms = [
    ['lobby', OLD_SERVER],
    ['news', OLD_SERVER],
    ['news', NEW_SERVER],
  ];
  for (const [roomId, serverUrl] of rooms) {
    const id = `publicChat:${roomId}@${serverUrl}`;
    // The nickname repeats the old id, which later reveals which row has survived. It and
    // `isPinned` are only in the JSON record at this version.
    const conversation = { id, type: 'group', active_at: 5, nickname: id, isPinned: true };
    insertRecord(db, 'conversations', conversation, ['id', 'type', 'active_at']);
    const room = { serverUrl, roomId, conversationId: id, token: 'secret' };
    insertRecord(db, 'openGroupRoomsV2', room, ['serverUrl', 'roomId', 'conversationId']);
    const message = { id: `in ${id}`, conversationId: id, body: 'found words' };
    insertRecord(db, 'messages', message, ['id', 'conversationId', 'body']);
  }
  return db;
}

test.concurrent('when the server of a community gets a new address, keeps the conversation, the room and the messages', async () => {
  const db = createWithCommunities();
  await updateSchema(db, CONTEXT);
  const conversations = readConversations(db);
  expect([...conversations.keys()].sort()).toEqual([`${NEW_SERVER}/lobby`, `${NEW_SERVER}/news`]);
  expect(conversations.get(`${NEW_SERVER}/lobby`)).toMatchObject({
    nickname: `publicChat:lobby@${OLD_SERVER}`,
    priority: 1,
  });
  const rooms = db.prepare('SELECT json FROM openGroupRoomsV2 ORDER BY roomId').pluck().all();
  // `toEqual` rejects additional properties, so this also checks that the `token` is gone from the
  // records.
  expect(rooms.map(json => JSON.parse(json as string))).toEqual([
    { serverUrl: NEW_SERVER, roomId: 'lobby', conversationId: `${NEW_SERVER}/lobby` },
    { serverUrl: NEW_SERVER, roomId: 'news', conversationId: `${NEW_SERVER}/news` },
  ]);
  expect(readMessageHomes(db)).toEqual({
    [`in publicChat:lobby@${OLD_SERVER}`]: `${NEW_SERVER}/lobby`,
    [`in publicChat:news@${OLD_SERVER}`]: `${NEW_SERVER}/news`,
    [`in publicChat:news@${NEW_SERVER}`]: `${NEW_SERVER}/news`,
  });
  // One hit for each of the three messages: a move that lost or doubled entries of the search
  // index would change the number.
  expect(
    db.prepare(`SELECT COUNT(*) FROM messages_fts WHERE messages_fts MATCH 'found'`).pluck().get(),
  ).toBe(3);
});

test.concurrent('keeps the addresses of communities if the former address of the default server is not configured', async () => {
  const db = createWithCommunities();
  await updateSchema(db, { ...CONTEXT, formerCommunityAddress: '' });
  // The ids still take the newer form of server and room, but the two `news` rooms stay apart
  // because their servers differ.
  expect([...readConversations(db).keys()].sort()).toEqual([
    `${OLD_SERVER}/lobby`,
    `${OLD_SERVER}/news`,
    `${NEW_SERVER}/news`,
  ]);
});

test.concurrent('moves attributes of conversations from the JSON record to columns, and treats new conversations as unapproved by default', async () => {
  const db = createAtVersion(23);
  const MAY_2022 = 1_651_363_200_000;
  // The first two chats lie on either side of the limit. A chat active exactly at `MAY_2022` keeps
  // its pin as priority 1, while one millisecond earlier gives `active_at` 0 and priority -1
  // despite the pin. The third was never active and also gets -1.
  const chats = [
    { id: '05recent', active_at: MAY_2022, isPinned: 1, profile: { displayName: 'Ann' } },
    { id: '05old', active_at: MAY_2022 - 1, isPinned: 1, avatar: { path: 'face.jpg' } },
    { id: '05never', isApproved: true, members: ['05old'] },
  ];
  for (const chat of chats) {
    // The defaults come first in the spread, so a chat with its own `active_at` overrides the
    // null.
    insertRecord(db, 'conversations', { active_at: null, type: 'private', ...chat }, [
      'id',
      'type',
      'active_at',
    ]);
  }
  await updateSchema(db, CONTEXT);
  // Inserted after the upgrade and without approval values, so it shows the defaults of the
  // columns rather than converted data.
  insert(db, 'conversations', { id: '05later', type: 'private' });
  const conversations = readConversations(db);
  expect(conversations.get('05recent')).toMatchObject({ priority: 1, displayNameInProfile: 'Ann' });
  expect(conversations.get('05old')).toMatchObject({
    active_at: 0,
    priority: -1,
    avatarInProfile: 'face.jpg',
  });
  expect(conversations.get('05never')).toMatchObject({
    priority: -1,
    isApproved: 1,
    members: '["05old"]',
  });
  expect(conversations.get('05later')).toMatchObject({ isApproved: 0, didApproveMe: 0 });
});

const OUR_ID = `05${'a'.repeat(64)}`;
const FRIEND = `05${'b'.repeat(64)}`;
const BLOCKED = `05${'c'.repeat(64)}`;
const STRANGER = `05${'d'.repeat(64)}`;
const GROUP = `05${'e'.repeat(64)}`;
const LEFT_GROUP = `05${'f'.repeat(64)}`;
const SERVER_KEY = '1'.repeat(64);
const SECRET_KEY = Uint8Array.from({ length: 64 }, (_, index) => index);

async function createWithAccount() {
  const db = createAtVersion(30);
  // Spreading the array gives an object with the keys 0 to 63, the same shape that a typed array
  // takes in JSON.
  const ed25519KeyPair = { privateKey: { ...SECRET_KEY }, publicKey: {} };
  // The item holds the key in base64, while conversation ids are in hex. Both must denote the same
  // account for our conversation to be found.
  const pubKey = Buffer.from(OUR_ID, 'hex').toString('base64');
  const items = [
    { id: 'identityKey', value: { pubKey, ed25519KeyPair } },
    { id: 'blocked', value: [BLOCKED] },
    { id: 'ctaInteractions', value: [{ variant: 100 }, { variant: 101 }, { variant: 102 }] },
  ];
  for (const item of items) insertRecord(db, 'items', item, ['id']);

  // `expireTimer` is set without a mode, so the upgrade has to choose one. The contacts test
  // expects `deleteAfterRead` for a private chat.
  const chat = { type: 'private', active_at: 7000, priority: 0, isApproved: 1, expireTimer: 60 };
  const group = { type: 'group', active_at: 7000, priority: 1, expireTimer: 60 };
  const picture = { avatarPointer: 'https://files.example/1', profileKey: '9'.repeat(64) };
  insert(db, 'conversations', { ...chat, ...picture, id: OUR_ID, displayNameInProfile: 'Me' });
  insert(db, 'conversations', { ...chat, ...picture, id: FRIEND, nickname: 'Friend' });
  insert(db, 'conversations', { ...chat, id: BLOCKED });
  insert(db, 'conversations', { ...chat, id: STRANGER, isApproved: 0 });
  insert(db, 'conversations', {
    ...group,
    id: GROUP,
    left: 0,
    isKickedFromGroup: 0,
    members: JSON.stringify([OUR_ID, FRIEND]),
    groupAdmins: JSON.stringify([FRIEND]),
  });
  insert(db, 'conversations', { ...group, id: LEFT_GROUP, left: 1, isKickedFromGroup: 0 });
  // The first room has an unusable key. It must be skipped without stopping the upgrade or keeping
  // `lobby` out of the configuration.
  for (const [roomId, serverPublicKey] of [
    ['damaged', 'no key'],
    ['lobby', SERVER_KEY],
  ]) {
    const conversationId = `${NEW_SERVER}/${roomId}`;
    insert(db, 'conversations', { ...group, id: conversationId });
    const room = { serverUrl: NEW_SERVER, roomId, conversationId, serverPublicKey };
    insertRecord(db, 'openGroupRoomsV2', room, ['serverUrl', 'roomId', 'conversationId']);
  }

  // The messages take their sort time from different fields: `read` and `unread` from `sent_at`,
  // `post` from `serverTimestamp` although it has a `sent_at`, and `deleted` from `received_at`
  // because it has nothing else.
  const messages = [
    { id: 'read', conversationId: FRIEND, unread: 0, sent_at: 30, received_at: 40, flags: 2 },
    { id: 'unread', conversationId: FRIEND, unread: 1, sent_at: 90, messageHash: 'h', errors: 'x' },
    {
      id: 'post',
      conversationId: `${NEW_SERVER}/lobby`,
      unread: 0,
      sent_at: 1,
      serverTimestamp: 50,
    },
    { id: 'deleted', conversationId: GROUP, received_at: 20, isDeleted: 1, group: 'old' },
  ];
  for (const message of messages) {
    // These four properties go into the JSON record only. The upgrade moves `flags` and
    // `messageHash` to columns and discards `errors` and `group`.
    const columns = Object.keys(message).filter(
      name => !['flags', 'messageHash', 'errors', 'group'].includes(name),
    );
    insertRecord(db, 'messages', message, columns);
  }
  return db;
}

test.concurrent('copies our profile, contacts, groups and timers to the configuration objects', async () => {
  const db = await createWithAccount();
  await updateSchema(db, CONTEXT);
  const read = <T>(
    Wrapper: new (secretKey: Uint8Array, dump: Uint8Array) => T,
    variant: string,
  ): T => {
    // The dumps are stored under our own id, and the wrapper needs the same secret key that the
    // account was created with.
    const row = db.prepare('SELECT data FROM configDump WHERE publicKey = ? AND variant = ?');
    return new Wrapper(SECRET_KEY, row.pluck().get(OUR_ID, variant) as Uint8Array);
  };

  const profile = read(UserConfigWrapperNode, 'UserConfig');
  expect(profile.getName()).toBe('Me');
  expect(profile.getProfilePic().url).toBe('https://files.example/1');
  expect(profile.getNoteToSelfExpiry()).toBe(60);
  expect(profile.getEnableBlindedMsgRequest()).toBe(true);
  expect(getItemById('hasBlindedMsgRequestsEnabled', db)?.value).toBe(true);

  const contacts = read(ContactsConfigWrapperNode, 'ContactsConfig');
  // `STRANGER` is absent because it is not approved, and our own conversation is not a contact.
  // `BLOCKED` is listed with its flag.
  expect(contacts.getAll().map(({ id, blocked }) => [id, blocked])).toEqual([
    [FRIEND, false],
    [BLOCKED, true],
  ]);
  // `active_at` is in milliseconds and the creation time in seconds, so 7000 becomes 7.
  expect(contacts.get(FRIEND)).toMatchObject({
    nickname: 'Friend',
    createdAtSeconds: 7,
    expirationMode: 'deleteAfterRead',
    expirationTimerSeconds: 60,
    profilePicture: { url: 'https://files.example/1' },
  });

  const groups = read(UserGroupsWrapperNode, 'UserGroupsConfig');
  // The arrays must have equal lengths, so this also checks that `LEFT_GROUP` was not copied.
  expect(groups.getAllLegacyGroups()).toMatchObject([
    {
      pubkeyHex: GROUP,
      priority: 1,
      disappearingTimerSeconds: 60,
      members: [
        { pubkeyHex: OUR_ID, isAdmin: false },
        { pubkeyHex: FRIEND, isAdmin: true },
      ],
    },
  ]);
  expect(groups.getAllCommunities()).toMatchObject([{ pubkeyHex: SERVER_KEY, priority: 1 }]);

  const reading = read(ConvoInfoVolatileWrapperNode, 'ConvoInfoVolatileConfig');
  // The newest message that has been read counts: the one sent at 90 is still unread, so the
  // result is 30. For the community it is the server's time, 50.
  expect(reading.get1o1(FRIEND)?.lastReadTsMs).toBe(30);
  expect(reading.getAllCommunities()[0].lastReadTsMs).toBe(50);
});

test.concurrent('converts messages of older versions to the current columns', async () => {
  const db = await createWithAccount();
  await updateSchema(db, CONTEXT);
  const rows = db
    .prepare(
      `SELECT id, sort_timestamp_full AS time, flags, messageHash, errors, isDeleted, json
      FROM messages ORDER BY sort_timestamp_full`,
    )
    .all() as Row[];
  const unset = { flags: null, messageHash: null, errors: null, isDeleted: null };
  expect(rows).toEqual([
    { ...unset, id: 'deleted', time: 20, isDeleted: 1, json: expect.not.stringContaining('group') },
    { ...unset, id: 'read', time: 30, flags: 2, json: expect.any(String) },
    { ...unset, id: 'post', time: 50, json: expect.any(String) },
    {
      ...unset,
      id: 'unread',
      time: 90,
      messageHash: 'h',
      json: expect.not.stringContaining('err'),
    },
  ]);
  // The sort time has to follow later changes too: an update of `sent_at` moves it from 90 to 95,
  // and a new row with only `received_at` gets 99.
  db.exec(`UPDATE messages SET sent_at = 95 WHERE id = 'unread'`);
  db.exec(`INSERT INTO messages(id, received_at) VALUES ('new', 99)`);
  expect(db.prepare('SELECT MAX(sort_timestamp_full) FROM messages').pluck().get()).toBe(99);
  expect(
    db.prepare(`SELECT COUNT(*) FROM messages WHERE sort_timestamp_full = 95`).pluck().get(),
  ).toBe(1);
  expect(getItemById('ctaInteractions', db)?.value).toEqual([{ variant: 100 }, { variant: 102 }]);
});

test.concurrent('rolls back a failed migration step, and runs it again when the database is opened the next time', async () => {
  const db = createAtVersion(40);
  // Hides a column that the step to version 44 needs, so that this step fails while the steps
  // before it succeed.
  db.exec('ALTER TABLE conversations RENAME COLUMN zombies TO hidden');
  await expect(updateSchema(db, CONTEXT)).rejects.toThrow('zombies');
  // Versions 41 to 43 stay committed. The column check then looks for traces of the step that
  // failed.
  expect(getVessaSchemaVersion(db)).toBe(43);
  expect(db.pragma('table_info(conversations)')).not.toContainEqual(
    expect.objectContaining({ name: 'hasOutdatedClient' }),
  );
  // With the cause removed, the upgrade goes on from version 43 and reaches the newest one.
  db.exec('ALTER TABLE conversations RENAME COLUMN hidden TO zombies');
  await updateSchema(db, CONTEXT);
  expect(getVessaSchemaVersion(db)).toBe(58);
});
