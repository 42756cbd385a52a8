/*
 * Tests the calls that delete or select outdated data: orphaned files, old community messages,
 * unused contacts, expired messages and the whole account. The tests fill the database with the
 * normal save calls, run a clean-up and compare what is left. Where time matters, they pass a
 * fixed time instead of using the clock. Many records come in pairs that differ in one detail,
 * such as a millisecond, to fix the exact limit.
 */
import { beforeEach, expect, test } from 'vitest';
import type { StoredMessage } from '../../../shared/sql_operations';
import { DURATION } from '../../../util/constants';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import * as cleanUp from './clean_up_at_start';
import { getAllConversations, saveConversation } from './conversations';
import { getMessageCount, getMessagesCountByConversation } from './count_messages';
import * as expiry from './expiry';
import { createOrUpdateItem, getAllItems, getItemById } from './items';
import { removeKnownAttachments } from './known_attachments';
import { removeAll } from './remove_all';
import { saveMessages } from './save_messages';
import {
  getGuardNodes,
  getSwarmNodesForPubkey,
  updateGuardNodes,
  updateSwarmNodesForPubkey,
} from './service_nodes';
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

const NOW = 1_800_000_000_000;
/**
 * Begins with the whole id of the first community, so a comparison by prefix would mix up the two.
 */
const OTHER_COMMUNITY = `${COMMUNITY}2`;
const SILENT = `05${'e5'.repeat(32)}`;
const ACTIVE_IN_GROUP = `05${'f6'.repeat(32)}`;
const BLOCKED = `05${'a7'.repeat(32)}`;

const database = renew(openTemplateDatabase, 'remove');

beforeEach(saveOurKeys);

const makeMany = (count: number, members: Partial<StoredMessage>) =>
  Array.from({ length: count }, () => makeMessage(members));

test('returns the attachment files that no message and no conversation uses', async () => {
  const files = {
    attachments: [
      { path: 'a/file', thumbnail: { path: 'a/thumb' }, screenshot: { path: 'a/shot' } },
    ],
  };
  // A thousand messages name the same file, and the search must still find the paths in the other
  // messages. The message with the preview has `hasAttachments: 0`, so that flag must not decide
  // which messages are searched.
  saveMessages([
    ...makeMany(1000, { attachments: [{ path: 'a/many' }] }),
    makeMessage({ ...files, hasAttachments: 1 }),
    makeMessage({
      preview: [{ url: 'u', image: { path: 'a/preview', thumbnail: { path: 'a/small' } } }],
      hasAttachments: 0,
    }),
  ]);
  saveConversation(makeConversation({ avatarInProfile: 'a/avatar' }));
  saveConversation(makeConversation({ id: GROUP, fallbackAvatarInProfile: 'a/fallback' }));
  const known = ['many', 'file', 'thumb', 'shot', 'preview', 'small', 'avatar', 'fallback'];
  // "b/file" differs from the known "a/file" only in its folder, so whole paths must be compared.
  const all = ['a/orphan', ...known.map(name => `a/${name}`), 'b/file'];
  expect(await removeKnownAttachments(all)).toEqual(['a/orphan', 'b/file']);
});

test('deletes old messages of large communities, and contacts without messages who are not blocked', () => {
  // Exactly 180 days old counts as old, and one millisecond less does not.
  const old = { serverTimestamp: NOW - 180 * DURATION.DAYS };
  const young = { serverTimestamp: old.serverTimestamp + 1 };
  // The first community has 1999 + 1 = 2000 messages, which is enough for pruning. The other has
  // 1999, so it keeps them all although they are old.
  saveMessages([
    ...makeMany(1999, { conversationId: COMMUNITY, ...old }),
    makeMessage({ conversationId: COMMUNITY, ...young, source: ACTIVE_IN_GROUP }),
    ...makeMany(1999, { conversationId: OTHER_COMMUNITY, ...old }),
  ]);
  const inactive = [OUR_ID, SILENT, ACTIVE_IN_GROUP, BLOCKED].map(id =>
    makeConversation({ id, active_at: 0 }),
  );
  const communities = [COMMUNITY, OTHER_COMMUNITY].map(id =>
    makeConversation({ id, type: 'group' }),
  );
  for (const conversation of [...inactive, ...communities]) saveConversation(conversation);
  const getCounts = () =>
    [COMMUNITY, OTHER_COMMUNITY].map(id => getMessagesCountByConversation(id));

  // This run happens before the test stores `number_id`, and the next one while pruning is
  // switched off. Neither may delete anything, so all 2000 and 1999 messages and all 6
  // conversations remain.
  cleanUp.cleanUpOldOpengroupsOnStart(NOW);
  // The value has a suffix after the id. Our own conversation must be recognised and kept all the
  // same.
  createOrUpdateItem({ id: 'number_id', value: `${OUR_ID}.1` });
  createOrUpdateItem({ id: 'prune-setting', value: false });
  createOrUpdateItem({ id: 'blocked', value: [BLOCKED] });
  cleanUp.cleanUpOldOpengroupsOnStart(NOW);
  expect([getCounts(), getAllConversations().length]).toEqual([[2000, 1999], 6]);

  // A setting without a value counts as switched on, and the clean-up stores it as true.
  createOrUpdateItem({ id: 'prune-setting', value: undefined });
  cleanUp.cleanUpOldOpengroupsOnStart(NOW);
  expect(getItemById('prune-setting')?.value).toBe(true);
  expect(getCounts()).toEqual([1, 1999]);
  // Of the four inactive contacts only this one goes, which leaves 6 - 1 = 5 conversations. The
  // others are our own account, the author of the message that was young enough to stay, and a
  // blocked contact.
  expect(getIds(getAllConversations())).not.toContain(SILENT);
  expect(getAllConversations()).toHaveLength(5);
});

test('keeps the names of people who may be silent members of a group, but not of those from communities', () => {
  createOrUpdateItem({ id: 'number_id', value: OUR_ID });
  const author = `15${'d4'.repeat(32)}`;
  // Both contacts are equally inactive and differ in the prefix of their ids. `SILENT` was deleted
  // in the test above, but stays here because a group exists that it may belong to. The id with
  // "15" goes.
  for (const id of [SILENT, author]) saveConversation(makeConversation({ id, active_at: 0 }));
  saveConversation(makeConversation({ id: GROUP, type: 'groupv2' }));
  saveConversation(makeConversation({ id: COMMUNITY, type: 'group' }));
  cleanUp.cleanUpOldOpengroupsOnStart(NOW);
  expect(getIds(getAllConversations())).toEqual([GROUP, SILENT, COMMUNITY]);
});

test('deletes conversations with invalid ids, and the cached swarms of conversations that do not exist', () => {
  saveConversation(makeConversation());
  // Adds an empty id, a missing one and a number directly with SQL. All three must disappear.
  database.db.exec(`INSERT INTO conversations(id) VALUES (''), (NULL), (12)`);
  // Only `FRIEND` has a conversation, so the nodes cached for `SILENT` are removed.
  for (const key of [FRIEND, SILENT]) updateSwarmNodesForPubkey(key, ['node']);
  cleanUp.cleanUpInvalidConversationIds();
  cleanUp.cleanUpUnusedNodeForKeyEntriesOnStart();
  expect(getIds(getAllConversations())).toEqual([FRIEND]);
  expect([FRIEND, SILENT].map(getSwarmNodesForPubkey)).toEqual([['node'], []]);
});

test('deletes old unread messages that would disappear after reading', () => {
  // Exactly 14 days is old enough. Each of the other three messages differs from the first in one
  // point: it is read, a millisecond younger, or disappears after sending. So 4 - 1 = 3 remain.
  const sent_at = NOW - 14 * DURATION.DAYS;
  const late = { sent_at, unread: 1, expirationType: 'deleteAfterRead' as const };
  saveMessages([
    makeMessage(late),
    makeMessage({ ...late, unread: 0 }),
    makeMessage({ ...late, sent_at: sent_at + 1 }),
    makeMessage({ ...late, expirationType: 'deleteAfterSend' }),
  ]);
  cleanUp.cleanUpUnreadExpiredDaRMessages(NOW);
  expect(getMessageCount()).toBe(3);
});

test('returns expired messages, the message that expires next, and messages whose timer has not started', () => {
  expect(expiry.getNextExpiringMessage()).toEqual([]);
  const [second, first, later, never] = [
    makeMessage({ expires_at: 20 }),
    makeMessage({ expires_at: 10 }),
    makeMessage({ expires_at: 21 }),
    makeMessage({ expireTimer: 60, type: 'outgoing' }),
  ];
  saveMessages([second, first, later, never, makeMessage({ expireTimer: 60 }), makeMessage()]);
  // The limit is inclusive: at 20, the message that expires at 20 is returned and the one at 21 is
  // not. The order follows the expiry time, not the order of saving.
  expect(expiry.getExpiredMessages(20)).toEqual([first, second]);
  expect(expiry.getNextExpiringMessage()).toEqual([first]);
  // The other message with a timer is not marked as outgoing here, so it must be missing from the
  // result.
  expect(expiry.getOutgoingWithoutExpiresAt()).toEqual([never]);
});

test('deletes the account’s data, but keeps the known nodes of the network', () => {
  saveMessages([makeMessage()]);
  saveConversation(makeConversation());
  updateGuardNodes(['node']);
  removeAll();
  // The items must be empty too, although `saveOurKeys` ran before this test.
  expect([getMessageCount(), getAllConversations(), getAllItems()]).toEqual([0, [], []]);
  expect(getGuardNodes()).toHaveLength(1);
});
