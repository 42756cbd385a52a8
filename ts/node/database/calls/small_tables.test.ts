/*
 * Tests the calls for settings, service nodes, message hashes, file downloads and saved
 * configurations. Each test writes through the functions of one module and reads back through the
 * same module, going to the database directly only where a function needs the connection or a
 * damaged row is wanted. Many cases sit exactly on a limit, such as an expiry equal to the given
 * time, to fix whether the limit itself is included.
 */
import { expect, test } from 'vitest';
import type { AttachmentDownloadJob } from '../../../shared/attachment_records';
import { DURATION } from '../../../util/constants';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import * as downloads from './attachment_downloads';
import { configDumpData } from './config_dumps';
import * as items from './items';
import * as hashes from './message_hashes';
import { saveMessage } from './save_messages';
import * as serviceNodes from './service_nodes';
import { FRIEND, GROUP, getIds, makeMessage, OUR_ID, saveOurKeys } from './testing';

const database = renew(openTemplateDatabase, 'remove');

test('stores settings, and reads our account id and private key from them', () => {
  expect(items.getIdentityKeys(database.db)).toBeNull();
  // A public key without a key pair is not enough, so the result is still null.
  items.createOrUpdateItem({ id: 'identityKey', value: { pubKey: 'BQ==' } });
  expect(items.getIdentityKeys(database.db)).toBeNull();
  saveOurKeys();
  expect(items.getIdentityKeys(database.db)).toEqual({
    publicKeyHex: OUR_ID,
    privateEd25519: new Uint8Array(64).fill(7),
  });

  items.createOrUpdateItem({ id: 'a', value: { kept: 1 } });
  // Saving null replaces the value but keeps the item. Only after `removeItemById` is the result
  // itself null.
  items.createOrUpdateItem({ id: 'a', value: null });
  expect(items.getItemById('a')).toEqual({ id: 'a', value: null });
  // "a" was saved last but is expected first, so the order does not follow the time of saving.
  expect(getIds(items.getAllItems())).toEqual(['a', 'identityKey']);
  items.removeItemById('a');
  expect(items.getItemById('a')).toBeNull();
  expect(() => items.createOrUpdateItem({ id: '', value: 1 })).toThrow('truthy id');
});

test('removes nodes from the swarms once they have left the network', () => {
  // One swarm loses its only node, one has just a duplicate, and one must keep its nodes in their
  // order.
  const swarms = { gone: ['x'], twice: ['a', 'a', 'b'], whole: ['b', 'a'] };
  for (const [key, nodes] of Object.entries(swarms))
    serviceNodes.updateSwarmNodesForPubkey(key, nodes);
  // This row can't be parsed. It must not stop the clean-up of the others.
  database.db.prepare(`INSERT INTO nodesForPubkey VALUES ('damaged', '[')`).run();
  serviceNodes.clearOutAllSnodesNotInPool(['a', 'b']);
  const left = ['gone', 'twice', 'whole', 'none'].map(serviceNodes.getSwarmNodesForPubkey);
  expect(left).toEqual([[], ['a', 'b'], ['b', 'a'], []]);

  serviceNodes.updateGuardNodes(['c', 'a']);
  // The second list replaces the first: "c" is gone, and "b" comes before "a" as passed.
  serviceNodes.updateGuardNodes(['b', 'a']);
  expect(serviceNodes.getGuardNodes()).toEqual([{ ed25519PubKey: 'b' }, { ed25519PubKey: 'a' }]);
});

test('stores the hash of the last message fetched, for each conversation, node and namespace', () => {
  const last = { convoId: GROUP, snode: 'node', hash: 'h1', expiresAt: 10, namespace: -11 };
  hashes.updateLastHash(last);
  // Same conversation, node and namespace, so this replaces "h1". The next call differs in the
  // namespace and gets an entry of its own, with "h1" from `last`.
  hashes.updateLastHash({ ...last, hash: 'h2' });
  hashes.updateLastHash({ ...last, namespace: 0, expiresAt: 11 });
  const get = (namespace: number) => hashes.getLastHashBySnode(GROUP, 'node', namespace);
  expect([-11, 0, 1].map(get)).toEqual(['h2', 'h1', null]);
  // The limit is included: the entry that expires at 10 is removed, the one at 11 stays.
  hashes.cleanLastHashes(10);
  expect([-11, 0].map(get)).toEqual([null, 'h1']);
  // With a namespace, only that one is cleared, so the hash in namespace 0 survives. Without one,
  // all hashes of the conversation go.
  hashes.clearLastHashesForConvoId(GROUP, 1);
  expect(get(0)).toBe('h1');
  hashes.clearLastHashesForConvoId(GROUP);
  expect(get(0)).toBeNull();
  expect(() => hashes.updateLastHash({ ...last, namespace: '0' as never })).toThrow('namespace');
});

test('returns which of the given hashes belong to messages that are stored or were already handled', () => {
  const seen = { hash: 'seen', expiresAt: 10, conversationId: GROUP };
  const later = { hash: 'later', expiresAt: 11, conversationId: FRIEND };
  saveMessage(makeMessage({ messageHash: 'stored' }));
  // This hash is known through a stored message and later also as a seen hash, but must be
  // returned only once.
  saveMessage(makeMessage({ messageHash: 'seen' }));
  expect(() => hashes.saveSeenMessageHashes([seen, { ...later, expiresAt: '1' as never }])).toThrow(
    'expiresAt must be a number',
  );
  const known = () => hashes.getSeenMessagesByHashList(['new', 'stored', 'later', 'seen']).sort();
  // The failed call has not added "later". "seen" is known here through its message.
  expect(known()).toEqual(['seen', 'stored']);
  hashes.saveSeenMessageHashes([seen, later]);
  expect(known()).toEqual(['later', 'seen', 'stored']);
  // Removes both seen hashes, as they expire at 10 and 11. "seen" is still found, again through
  // its message.
  hashes.cleanSeenMessages(11);
  expect(known()).toEqual(['seen', 'stored']);
  expect(() => hashes.getSeenMessagesByHashList(['a', ''])).toThrow('invalid hash');
});

test('downloads the files of the newest message first, and those of each message in their order', () => {
  // The timestamps are the positions 0 to 4, so "new-3" is the newest job. "new-1" is still
  // expected first, because the jobs are grouped by message and then sorted by `index`.
  for (const [timestamp, id] of ['old-1', 'old-2', 'new-1', 'new-2', 'new-3'].entries()) {
    const [messageId, index] = id.split('-');
    const job = { id, timestamp, pending: 0, messageId, index: Number(index) };
    downloads.saveAttachmentDownloadJob(job as AttachmentDownloadJob);
  }
  const next = getIds(downloads.getNextAttachmentDownloadJobs(10, 9));
  expect(next).toEqual(['new-1', 'new-2', 'new-3', 'old-1', 'old-2']);
  downloads.removeAllAttachmentDownloadJobs();
});

test('returns downloads that are due and not running', () => {
  const job = (id: string, timestamp: number) =>
    ({ id, timestamp, pending: 0 }) as AttachmentDownloadJob;
  for (const time of [1, 2, 3, 4, 9]) downloads.saveAttachmentDownloadJob(job(`job-${time}`, time));
  // Returns at most two jobs. At time 4, "job-9" is not due yet, so the newest due ones are 4 and
  // 3.
  const next = (nowMs = 4) => getIds(downloads.getNextAttachmentDownloadJobs(2, nowMs));
  expect(next()).toEqual(['job-4', 'job-3']);
  downloads.setAttachmentDownloadJobPending('job-4', 1);
  expect(next()).toEqual(['job-3', 'job-2']);
  downloads.removeAttachmentDownloadJob('job-3');
  // Makes "job-4" available again. "job-3" was removed, so "job-2" moves up to second place.
  downloads.resetAttachmentDownloadPending();
  expect(next()).toEqual(['job-4', 'job-2']);
  // After the clock was set back, all downloads are due.
  expect(next(-DURATION.DAYS)).toEqual(['job-9', 'job-4']);
});

test('keeps only the latest saved state of each configuration object', () => {
  const data = new Uint8Array([0, 255]);
  const [ours, groups] = [
    { publicKey: OUR_ID, variant: 'UserConfig' },
    { publicKey: GROUP, variant: `MetaGroupConfig-${GROUP}` },
  ];
  configDumpData.saveConfigDump({ ...ours, data: new Uint8Array(1) });
  configDumpData.saveConfigDump({ ...ours, data });
  configDumpData.saveConfigDump({ ...groups, data: null });
  // `others` must be empty, which shows that the second save replaced the first instead of adding
  // a row.
  const [dump, ...others] = configDumpData.getByVariantAndPubkey('UserConfig', OUR_ID);
  // The copy gives both sides the same type, whichever kind of byte array the database returns.
  expect([new Uint8Array(dump.data!), others]).toEqual([data, []]);
  // `toEqual` would fail on extra content, so this also shows that the data is left out.
  expect(configDumpData.getAllDumpsWithoutDataFor(GROUP)).toEqual([groups]);
  configDumpData.deleteDumpFor(GROUP);
  expect(configDumpData.getAllDumpsWithoutData()).toEqual([ours]);
});
