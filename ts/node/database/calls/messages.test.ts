/*
 * Runs the functions that save, find, count, update and delete messages against an SQLite
 * database. The tests write records with saveMessage or saveMessages, then compare what the find
 * functions return, the counts or the raw columns with the records they wrote. They pass no
 * database to these functions, which work on the shared open one. Our keys are saved before each
 * test, because without an account there is no id of ours that a mention could match.
 */
import { beforeEach, expect, test } from 'vitest';
import { VessaProtos } from '../../../../protos/generated/schema';
import type { StoredMessage } from '../../../shared/sql_operations';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import { saveV2OpenGroupRoom } from './community_rooms';
import {
  getMessageCount,
  getMessageCountByType,
  hasConversationOutgoingMessage,
} from './count_messages';
import { removeAllMessagesInConversation } from './erase_conversation';
import * as find from './find_messages';
import { createOrUpdateItem } from './items';
import * as remove from './remove_messages';
import { saveMessage, saveMessages, updateMessages } from './save_messages';
import { searchMessages } from './search';
import { COMMUNITY, FRIEND, GROUP, getIds, makeMessage, OUR_ID, saveOurKeys } from './testing';

const BLINDED_ID = `15${'d4'.repeat(32)}`;
const { VOICE_MESSAGE } = VessaProtos.AttachmentPointer.Flags;

const database = renew(openTemplateDatabase, 'remove');

beforeEach(saveOurKeys);

/**
 * Reads the columns directly, because they can differ from the record in the JSON. SQLite leaves
 * an implicit rowid out of `*`, so the query names it.
 */
const readColumns = (id: string) =>
  database.db.prepare('SELECT *, rowid FROM messages WHERE id = ?').get(id) as Record<
    string,
    unknown
  >;

test('stores the whole record as JSON, and the fields for queries in columns', () => {
  const message = makeMessage({
    body: `hello @${OUR_ID}!`,
    unread: 1,
    sent: true,
    sent_at: 3,
    received_at: 4,
    isDeleted: 0,
    flags: 99,
    expirationTimerUpdate: {} as never,
  });
  saveMessage(message);
  // The record comes back unchanged, even where a column holds another value, such as flags 99 or
  // isDeleted 0.
  expect(find.getMessageById(message.id)).toEqual(message);
  // The columns are derived: true becomes 1, isDeleted 0 becomes null, and flags 99 next to an
  // empty timer update becomes 0. The sort time is 3, from sent_at, not 4 from received_at.
  expect(readColumns(message.id)).toMatchObject({
    unread: 1,
    sent: 1,
    sort_timestamp_full: 3,
    mentions_us: 1,
    isDeleted: null,
    flags: 0,
    errors: null,
  });
});

test('replaces a message that is saved again and keeps its row number', () => {
  const { id } = makeMessage();
  // The server time 5 would win over sent_at as the sort time. If the later save left it behind,
  // the last check would find 5 instead of 4.
  saveMessage(makeMessage({ id, errors: 'failed', serverTimestamp: 5, sent_at: 3 }));
  const { rowid } = readColumns(id);
  // One batch contains the same id twice. The last record wins as a whole, so the error of the one
  // before it is gone, too.
  saveMessages([makeMessage({ id, errors: 'again' }), makeMessage({ id, sent_at: 4 })]);
  expect(getMessageCount()).toBe(1);
  expect(readColumns(id)).toMatchObject({ rowid, errors: null, sort_timestamp_full: 4 });
});

test('updates only the given fields of a message, and does not bring back deleted messages', () => {
  const message = makeMessage({ body: 'old words', errors: 'failed', unread: 1, sent_at: 3 });
  saveMessages([message, makeMessage({ id: 'other', unread: 1 })]);
  // Two changes concern the same message and are applied in order, but the result contains it
  // once. The id without a stored message is skipped, so the count stays at 2.
  const merged = updateMessages([
    { id: message.id, body: 'new text', errors: null, serverTimestamp: 5 },
    { id: 'removed', unread: 0 },
    { id: message.id, unread: 0, expires_at: 9, errors: undefined },
  ]);
  // A null removes the field from the record instead of storing null, and the later undefined does
  // not bring it back. So the expected record has no errors at all.
  const { errors, ...others } = message;
  const expected = { ...others, body: 'new text', unread: 0, serverTimestamp: 5, expires_at: 9 };
  expect(merged).toEqual([expected]);
  expect(find.getMessageById(message.id)).toStrictEqual(expected);
  expect(readColumns(message.id)).toMatchObject({
    errors: null,
    sort_timestamp_full: 5,
    unread: 0,
  });
  // The search index has to follow the change of the body: the old word finds nothing, the new one
  // finds the message.
  expect(['old', 'new'].map(word => searchMessages(word, 5).length)).toEqual([0, 1]);
  expect(getMessageCount()).toBe(2);

  // The first change is valid and the second is not. The error must undo both, so the other
  // message stays unread.
  const bad = [
    { id: 'other', unread: 0 },
    { id: message.id, conversationId: null },
  ];
  expect(() => updateMessages(bad)).toThrow('conversationId is required');
  expect(readColumns('other').unread).toBe(1);
});

test('stores all messages of a batch or none', () => {
  // The object in the last case passes as a record, but better-sqlite3 cannot bind it to a column
  // and throws.
  const cases: Array<[Partial<StoredMessage>, string]> = [
    [{ id: '' }, 'id is required'],
    [{ conversationId: undefined }, 'conversationId is required'],
    [{ errors: {} as string }, 'bind'],
  ];
  for (const [bad, reason] of cases) {
    // The bad message comes second, so a valid one before it would remain if the batch were not
    // undone.
    expect(() => saveMessages([makeMessage(), makeMessage(bad)])).toThrow(reason);
  }
  expect(getMessageCount()).toBe(0);
});

test('in a community that hides account ids, recognises mentions of us only by our blinded id', () => {
  saveV2OpenGroupRoom({
    serverUrl: 'https://community.example',
    roomId: 'lounge',
    conversationId: COMMUNITY,
    serverPublicKey: 'key',
    capabilities: ['blind'],
  });
  // Saves a new message for each call, because the column is filled at the time of saving.
  // Messages saved earlier would not show the effect of a key that becomes known later.
  const isMention = (id: string) => {
    const message = makeMessage({ conversationId: COMMUNITY, body: `@${id}` });
    return readColumns(saveMessage(message)).mentions_us === 1;
  };
  // No blinded id of ours is known yet, so the lookup falls back to our account id.
  expect([isMention(OUR_ID), isMention(BLINDED_ID)]).toEqual([true, false]);
  // The entry counts only if both its server key and its account id match: 'key' is also the key
  // of the room above. The value is stored as a JSON string, since the lookup rejects other types.
  const known = [{ blindedId: BLINDED_ID, serverPublicKey: 'key', realVessaId: OUR_ID }];
  createOrUpdateItem({ id: 'KNOWN_BLINDED_KEYS_ITEM', value: JSON.stringify(known) });
  expect([isMention(OUR_ID), isMention(BLINDED_ID)]).toEqual([false, true]);
});

test('finds messages by id, sender, time and hash', () => {
  // The first and the third message share the time 10 and the server id 12, so only the
  // conversation tells them apart.
  const [first, second, third] = [
    makeMessage({ sent_at: 10, serverId: 12, messageHash: 'h1' }),
    makeMessage({ sent_at: 20, serverId: 13, messageHash: 'h2', source: OUR_ID, type: 'outgoing' }),
    makeMessage({ sent_at: 10, serverId: 12, messageHash: 'h3', conversationId: GROUP }),
  ];
  saveMessages([first, second, third]);
  const inGroup = { groupPk: GROUP, signatureTimestamp: 10 };
  const byHash = { groupPk: GROUP, messageHashes: ['h1', 'h2', 'h3'] };
  // Pairs of result and expectation. The ids are requested with the third first, but the first
  // comes back first, hence the reverse. A pair that is requested twice gives one message, and an
  // empty list of senders matches nobody.
  const cases: Array<[unknown, StoredMessage[]]> = [
    [find.getMessagesById([third.id, 'none', first.id]).reverse(), [third, first]],
    [find.getMessagesById([]), []],
    [[find.getMessageByServerId(GROUP, 12)], [third]],
    [find.getMessagesBySenderAndSentAt([{ source: OUR_ID, timestamp: 20 }]), [second]],
    [
      find.getMessagesByConvoIdAndSentAt([
        { convoId: FRIEND, sentAt: 20 },
        { convoId: FRIEND, sentAt: 10 },
        { convoId: FRIEND, sentAt: 20 },
      ]),
      [second, first],
    ],
    [find.findAllMessageFromSendersInConversation({ ...inGroup, toRemove: [FRIEND] }), [third]],
    [find.findAllMessageFromSendersInConversation({ ...inGroup, toRemove: [] }), []],
    [find.findAllMessageHashesInConversation(byHash), [third]],
    [find.findAllMessageHashesInConversationMatchingAuthor({ ...byHash, author: OUR_ID }), []],
  ];
  for (const [found, expected] of cases) expect(found).toEqual(expected);
  expect(getIds(find.getMessagesBySentAt(10)).sort()).toEqual([first.id, third.id].sort());
  // Server ids may be numbers or numeric text, and 'x' is ignored. The third message also has 12,
  // but belongs to the group.
  expect(find.getMessageIdsFromServerIds(['12', 'x', 13], FRIEND)).toEqual([first.id, second.id]);
  expect(getMessageCountByType(FRIEND, 'incoming')).toBe(1);
  expect([FRIEND, GROUP].map(hasConversationOutgoingMessage)).toEqual([true, false]);
});

test('recognises stored community messages by sender and server time', () => {
  // The two times differ, so that the entry with 8 would be dropped by mistake if sent_at were
  // compared.
  saveMessage(makeMessage({ source: BLINDED_ID, serverTimestamp: 7, sent_at: 8 }));
  const entries = [
    { sender: BLINDED_ID, serverTimestamp: 7, text: 'known' },
    { sender: BLINDED_ID, serverTimestamp: 8, text: 'new' },
    { sender: OUR_ID, serverTimestamp: 7, text: 'of somebody else' },
  ];
  expect(find.filterAlreadyFetchedOpengroupMessage(entries)).toEqual(entries.slice(1));
});

test('finds the messages with files, except those with only a voice note', () => {
  const voiceNote = { path: 'ab/voice', flags: VOICE_MESSAGE };
  // Both messages contain a voice note and also count as having files: one through a second
  // attachment, the other through the thumbnail of the note itself.
  const [file, thumbnail] = [
    makeMessage({ sent_at: 2000, attachments: [voiceNote, { path: 'ab/file' }] }),
    makeMessage({
      sent_at: 2000,
      attachments: [{ ...voiceNote, thumbnail: { path: 'ab/small' } }],
    }),
  ];
  saveMessages([
    file,
    thumbnail,
    makeMessage({ sent_at: 2000, attachments: [voiceNote] }),
    makeMessage({ sent_at: 2001, attachments: [{ path: 'ab/later' }] }),
  ]);
  // The limit is in seconds and inclusive: 2 means 2000 ms, so messages sent at 2000 are found and
  // the one at 2001 is not.
  const found = find.getAllMessagesWithAttachmentsInConversationSentBefore({
    conversationId: FRIEND,
    deleteAttachBeforeSeconds: 2,
  });
  expect(getIds(found).sort()).toEqual(getIds([file, thumbnail]).sort());
});

test('finds the unsent notices about changes of a group', () => {
  const failed = makeMessage({ conversationId: GROUP, errors: 'no network' });
  // Has the same id as the failed message, which is never saved itself. Only the group change
  // tells it apart from the other failed message.
  const update = { ...failed, group_update: { name: 'new' } };
  saveMessages([update, makeMessage({ conversationId: GROUP, errors: 'no network' })]);
  expect(find.fetchAllGroupUpdateFailedMessage(GROUP)).toEqual([update]);
});

test('finds messages that were being sent when the application ended', () => {
  const sending = makeMessage({ type: 'outgoing', sent_at: 20 });
  saveMessages([
    sending,
    makeMessage({ type: 'outgoing', sent_at: 20, sent: true }),
    makeMessage({ type: 'outgoing', sent_at: 20, errors: 'offline' }),
    makeMessage({ type: 'outgoing', sent_at: 10 }),
    makeMessage({ type: 'incoming', sent_at: 20 }),
  ]);
  // The limit is exclusive: the message sent at exactly 10 is left out.
  expect(find.getOutgoingNeitherSentNorFailed(10)).toEqual([sending]);
});

test('deletes only the given messages', async () => {
  const messages = [1000, 2000, 2001].map(sent_at => makeMessage({ sent_at }));
  const other = makeMessage({ conversationId: GROUP });
  saveMessages([...messages, other]);
  const before = { deleteBeforeSeconds: 2, conversationId: FRIEND };
  // 2 seconds become 2000 ms, and the limit is inclusive, so only the message sent at 2001 stays
  // in this conversation.
  expect(await remove.removeAllMessagesInConversationSentBefore(before)).toEqual(
    getIds(messages.slice(0, 2)),
  );
  removeAllMessagesInConversation('');
  expect(getMessageCount()).toBe(2);
  removeAllMessagesInConversation(FRIEND);
  expect(find.getMessageById(other.id)).toEqual(other);
  // The row is gone when the call returns, since removeMessage deletes it before its first await.
  // Only the files are deleted after that.
  remove.removeMessage(other.id);
  expect(getMessageCount()).toBe(0);
  await expect(remove.removeMessagesByIds([])).rejects.toThrow('No ids to delete!');
});

test('deletes outdated notices about changed timers: a group keeps the newest one, a private chat the newest one of each person', () => {
  const change = (source: string, conversationId: string, sent_at: number) =>
    makeMessage({
      source,
      conversationId,
      sent_at,
      expirationTimerUpdate: { expireTimer: 60, source },
    });
  // The index serves as the time, 0 to 3 ms, so all notices fall into the same second and have
  // equal settings. The order by exact time then decides: 2 and 3 stay, one for each person.
  const inChat = [FRIEND, OUR_ID, FRIEND, OUR_ID].map((who, time) => change(who, FRIEND, time));
  const inGroup = [FRIEND, OUR_ID, FRIEND].map((who, time) => change(who, GROUP, time));
  saveMessages([...inChat, ...inGroup, makeMessage()]);
  expect(remove.cleanUpExpirationTimerUpdateHistory(FRIEND, true).sort()).toEqual(
    getIds(inChat.slice(0, 2)).sort(),
  );
  expect(remove.cleanUpExpirationTimerUpdateHistory(GROUP, false).sort()).toEqual(
    getIds(inGroup.slice(0, 2)).sort(),
  );
  // Of 8 messages, 2 were deleted in each conversation. The two newest in the chat, the newest in
  // the group and the ordinary message remain.
  expect(getMessageCount()).toBe(4);
});
