/*
 * Saves conversations, messages and community rooms in a SQLite database and compares what comes
 * back. Attributes are converted when they are saved and again when they are loaded, so the tests
 * check loaded objects instead of columns. Our keys are saved before each test, because saving a
 * conversation fails without an account. Unread counts and mentions are worked out from messages,
 * which is why some tests save those as well.
 */
import { beforeEach, expect, test } from 'vitest';
import type { StoredConversation } from '../../../shared/sql_operations';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import * as rooms from './community_rooms';
import * as conversations from './conversations';
import { removeItemById } from './items';
import { saveMessages } from './save_messages';
import {
  COMMUNITY,
  FRIEND,
  GROUP,
  getIds,
  makeConversation,
  makeMessage,
  OUR_ID,
  saveOurKeys,
} from './testing';

const ROOM = {
  serverUrl: 'https://community.example',
  roomId: 'lounge',
  conversationId: COMMUNITY,
  serverPublicKey: 'old key',
};

renew(openTemplateDatabase, 'remove');

beforeEach(saveOurKeys);

/**
 * Loads FRIEND whatever was saved, so the given members must not change the id.
 */
const saveAndLoad = (members: Partial<StoredConversation>) => {
  conversations.saveConversation(makeConversation(members));
  return conversations.getConversationById(FRIEND)!;
};

test('returns the attributes of a saved conversation with their types and defaults', () => {
  // Each pair holds what is saved and what must come back; toMatchObject ignores other attributes.
  // The cases share one id, so each save replaces the row of the case before. The unread count of
  // 7 comes back as 0, because it is counted from messages and there are none.
  const cases: Array<[Partial<StoredConversation>, Partial<StoredConversation>]> = [
    [
      { members: [FRIEND], groupAdmins: [] },
      { members: [FRIEND], groupAdmins: [] },
    ],
    [
      { left: true, isApproved: false },
      { left: true, isApproved: false },
    ],
    [{}, { isApproved: false, didApproveMe: false, triggerNotificationsFor: 'all', priority: 0 }],
    [{ lastMessage: 'x'.repeat(301) }, { lastMessage: 'x'.repeat(300) }],
    [
      { lastMessage: '', nickname: '' },
      { lastMessage: null, nickname: null },
    ],
    [{ isExpired03Group: true }, { isExpired03Group: 1 }],
    [
      { active_at: undefined, expireTimer: undefined },
      { active_at: 0, expireTimer: 0 },
    ],
    [
      { unreadCount: 7, mentionedUs: true },
      { unreadCount: 0, mentionedUs: false },
    ],
    [{ unknown: 1 } as object, { id: FRIEND }],
  ];
  for (const [saved, loaded] of cases) expect(saveAndLoad(saved)).toMatchObject(loaded);
});

test('saving a conversation replaces its whole record', () => {
  saveAndLoad({ nickname: 'Bear', isApproved: true });
  expect(saveAndLoad({})).toMatchObject({ nickname: null, isApproved: false });
});

test('returns the unread counts and mentions of all conversations', () => {
  // The third id starts with 05 and contains a space, which makes it invalid.
  for (const id of [GROUP, FRIEND, `05 ${FRIEND}`])
    conversations.saveConversation(makeConversation({ id }));
  // Both unread messages belong to FRIEND, and one mentions us. The mention in GROUP is already
  // read, so it doesn't count.
  saveMessages([
    makeMessage({ unread: 1, body: `@${OUR_ID}` }),
    makeMessage({ unread: 1 }),
    makeMessage({ unread: 0, body: `@${OUR_ID}`, conversationId: GROUP }),
  ]);
  const all = conversations.getAllConversations();
  expect(all.map(({ id, unreadCount, mentionedUs }) => [id, unreadCount, mentionedUs])).toEqual([
    [GROUP, 0, false],
    [FRIEND, 2, true],
  ]);
  // One function counts unread messages for all conversations together, the other for a single
  // one. Both must agree.
  expect(all).toEqual([GROUP, FRIEND].map(conversations.getConversationById));
  // Loading the conversations has deleted the one with a space in its id.
  expect(conversations.getConversationCount()).toBe(2);
  conversations.removeConversation(getIds(all));
  expect(conversations.getAllConversations()).toEqual([]);
  expect(() => conversations.removeConversation([])).toThrow('No ids to delete!');
});

test('saving a conversation throws if there is no account', () => {
  removeItemById('identityKey');
  expect(() => saveAndLoad({})).toThrow('needs our pubkey');
});

test('returns the recent authors in a community, so that users can mention them', () => {
  const senders = [`15${'a'.repeat(64)}`, FRIEND, `15${'b'.repeat(64)}`];
  // The first author writes at 0 and 3, the second at 1 and the third at 2. Sorted by their latest
  // message, newest first, that gives first, third, second.
  saveMessages(
    [0, 1, 2, 0].map((sender, sent_at) =>
      makeMessage({ conversationId: COMMUNITY, source: senders[sender], sent_at }),
    ),
  );
  const get = () => conversations.getPubkeysInPublicConversation(COMMUNITY);
  expect(get()).toEqual([]);
  rooms.saveV2OpenGroupRoom(ROOM);
  expect(get()).toEqual([senders[0], senders[2], senders[1]]);
  // With blinding, only ids that start with 15 remain, so FRIEND drops out.
  rooms.saveV2OpenGroupRoom({ ...ROOM, capabilities: ['sogs', 'blind'] });
  expect(get()).toEqual([senders[0], senders[2]]);
});

test('stores one record for each room of a server', () => {
  // Server and room are the same and only the key differs, so this must replace the first record.
  const second = { ...ROOM, serverPublicKey: 'key' };
  rooms.saveV2OpenGroupRoom(ROOM);
  rooms.saveV2OpenGroupRoom(second);
  expect(rooms.getAllV2OpenGroupRooms()).toEqual([second]);
  expect(rooms.getV2OpenGroupRoom(COMMUNITY)).toEqual(second);
  rooms.removeV2OpenGroupRoom(COMMUNITY);
  expect(rooms.getV2OpenGroupRoom(COMMUNITY)).toBeNull();
  expect(() => rooms.saveV2OpenGroupRoom({ ...ROOM, conversationId: '' })).toThrow(
    'invalid conversationId',
  );
});
