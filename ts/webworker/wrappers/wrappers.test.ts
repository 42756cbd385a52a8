/*
 * Drives the wrappers through worker threads and checks the cached copies after a merge, the
 * recovery after a worker's death, the life of a group's object and the error messages. The
 * database and the account are made once and shared. The worker is emptied after each test, so a
 * test has to call `init` for the objects it uses. The caches on the calling side live in their
 * modules and are not reset, so the first test, which expects no cached profile, must stay ahead
 * of the others that initialise `UserConfig`.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { ConfigDumpData } from '../../data/config_dump';
import {
  type ConnectedDatabase,
  connectDatabase,
  setTestCallbacks,
} from '../../data/testing/connect_database';
import { makeTestAccount } from '../../data/testing/test_account';
import { listen } from '../../shared/events';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { toHex } from '../../util/string';
import {
  type ConfigCall,
  callZuvOdizuWorker,
  setConfigClockOffset,
} from '../call_zuv_odizu_worker';
import { installNodeWorkers, runningThreads } from '../testing/node_workers';
import { WorkerDiedError } from '../worker_interface';
import { NOT_INIT } from '../wrapper_types';
import { ContactsWrapperActions } from './contacts';
import { ConvoInfoVolatileWrapperActions } from './convo_info_volatile';
import { MetaGroupWrapperActions } from './meta_group';
import { MultiEncryptWrapperActions, UtilitiesActions } from './static_wrappers';
import { getCachedUserConfig, UserConfigWrapperActions } from './user_config';
import { UserGroupsWrapperActions } from './user_groups';

let database: ConnectedDatabase;
let accountId: string;
let secretKey: Uint8Array;

beforeAll(installNodeWorkers);
beforeAll(async () => {
  database = await connectDatabase();
  const account = await makeTestAccount();
  accountId = account.accountId;
  secretKey = account.identityKey.ed25519KeyPair.privateKey;
});
// Without this, an object left by one test would make `init` in a later one reject with `already
// init`.
afterEach(() => UtilitiesActions.freeAllWrappers());
afterAll(() => database.remove());

test('updates the cached profile and groups when the configuration of another device is merged', async () => {
  expect(getCachedUserConfig).toThrow('getCachedUserConfig: cachedUserConfig is not set');
  await UserConfigWrapperActions.init(secretKey, null);
  await UserConfigWrapperActions.setNameTruncated('x'.repeat(1000));
  // Fewer than the 1000 characters passed in, which shows that the cache was read back from the
  // worker and not filled from the argument.
  expect(getCachedUserConfig().name).toMatch(/^x{32,999}$/);
  await UserConfigWrapperActions.setName('Ada');
  await UserGroupsWrapperActions.init(secretKey, null);
  const { pubkeyHex } = await UserGroupsWrapperActions.createGroup();
  const groupPk = pubkeyHex as GroupPubkeyType;
  // These two pushes later play the part of messages from another device.
  const profile = await UserConfigWrapperActions.push();
  const groups = await UserGroupsWrapperActions.push();

  // The emptied worker acts as a second device with the same key. `init` without a dump starts
  // with no name and refreshes the cache, so `Ada` is gone until the merge.
  await UtilitiesActions.freeAllWrappers();
  await UserConfigWrapperActions.init(secretKey, null);
  expect(getCachedUserConfig().name).toBeNull();
  await UserConfigWrapperActions.merge([{ data: profile.data[0], hash: 'profile' }]);
  expect(getCachedUserConfig().name).toBe('Ada');

  const shown: string[] = [];
  const stopListening = listen('userGroupsChanged', groups => {
    shown.push(groups.map(({ kicked }) => (kicked ? 'kicked' : 'joined')).join());
  });
  await UserGroupsWrapperActions.init(secretKey, null);
  // The cache still holds the group from `createGroup`. The new object does not know it, so
  // `getGroup` drops the entry, and it does so without an event.
  expect(await UserGroupsWrapperActions.getGroup(groupPk)).toBeNull();
  expect(UserGroupsWrapperActions.getCachedGroup(groupPk)).toBeUndefined();
  await UserGroupsWrapperActions.merge([{ data: groups.data[0], hash: 'groups' }]);
  expect(UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey).toHaveLength(64);
  await UserGroupsWrapperActions.markGroupKicked(groupPk);
  expect(UserGroupsWrapperActions.getCachedGroup(groupPk)?.kicked).toBe(true);
  await UserGroupsWrapperActions.eraseGroup(groupPk);
  expect(UserGroupsWrapperActions.getCachedGroup(groupPk)).toBeUndefined();
  // One entry for each event: the merge, the kick and the erasure. The last one is an empty string
  // because joining an empty list gives that.
  expect(shown).toEqual(['joined', 'kicked', '']);
  stopListening();
});

test('rejects the jobs of a dead worker, and rebuilds its objects for later calls', async () => {
  const variant = 'ContactsConfig';
  const friend = `05${'ab'.repeat(32)}`;
  await ContactsWrapperActions.init(secretKey, null);
  await ContactsWrapperActions.set({ id: friend, approved: true });
  // `rebuildConfigObjects` reads this dump back, so the friend has to be saved before the worker
  // is terminated.
  await ConfigDumpData.saveConfigDump({
    publicKey: accountId,
    variant,
    data: await ContactsWrapperActions.dump(),
  });

  // Restores the contacts from the dump and starts the read state empty. `UserConfig` is not
  // rebuilt, and the last expectation of this test relies on that.
  const rebuildConfigObjects = async () => {
    const [dump] = await ConfigDumpData.getByVariantAndPubkey(variant, accountId);
    await ContactsWrapperActions.init(secretKey, dump.data);
    await ConvoInfoVolatileWrapperActions.init(secretKey, null);
  };
  setTestCallbacks({ rebuildConfigObjects });
  // Returns true if the worker accepts this time as the last one at which a chat was read. It rejects times
  // in the future, so this shows whether it knows that the computer's clock is wrong.
  const readAt = async (lastReadTsMs: number) => {
    await ConvoInfoVolatileWrapperActions.set1o1(friend, { lastReadTsMs, forcedUnread: false });
    return (await ConvoInfoVolatileWrapperActions.get1o1(friend))?.lastReadTsMs === lastReadTsMs;
  };
  const inAnHour = Date.now() + 3_600_000;
  await ConvoInfoVolatileWrapperActions.init(secretKey, null);
  expect(await readAt(inAnHour)).toBe(false);
  // The same time is now accepted. A negative offset means that the computer's clock is slow: now
  // - (-3,600,000) is one hour later, which has reached `inAnHour`.
  setConfigClockOffset(-3_600_000);
  expect(await readAt(inAnHour)).toBe(true);

  // Encrypting 20 MB keeps the worker busy. Neither job is awaited before the threads are
  // terminated, so both are still open at that moment.
  const longJob = MultiEncryptWrapperActions.attachmentEncrypt({
    allowLarge: true,
    seed: secretKey.slice(0, 32),
    data: new Uint8Array(20_000_000),
    domain: 'attachment',
  });
  const jobs = [longJob, ContactsWrapperActions.getAll()];
  for (const thread of runningThreads) thread.terminate();
  for (const outcome of await Promise.allSettled(jobs)) {
    // A fulfilled outcome has no `reason`, so a job that still succeeded would fail here.
    expect(outcome).toMatchObject({ reason: expect.any(WorkerDiedError) });
  }
  // No `init` comes before this call. The friend can only come from the saved dump, by way of
  // `rebuildConfigObjects`.
  expect(await ContactsWrapperActions.getAll()).toMatchObject([{ id: friend, approved: true }]);
  // The clock offset was set once, before the worker died, and has to reach its successor too.
  expect(await readAt(inAnHour)).toBe(true);
  await expect(UserConfigWrapperActions.getName()).rejects.toThrow('UserConfig is not init yet');
});

test('keeps the configuration object of a group until `free` is called', async () => {
  // An Ed25519 secret key of 64 bytes is the seed of 32 bytes followed by the public key, so the
  // second half serves as the group's key.
  const groupEd25519Pubkey = secretKey.slice(32);
  const groupPk: GroupPubkeyType = `03${toHex(groupEd25519Pubkey)}`;
  const options = {
    groupEd25519Pubkey,
    groupEd25519Secretkey: null,
    userEd25519Secretkey: secretKey,
    metaDumped: null,
  };
  const notInit = { code: NOT_INIT };
  await expect(MetaGroupWrapperActions.infoGet(groupPk)).rejects.toMatchObject(notInit);
  await MetaGroupWrapperActions.init(groupPk, options);
  // Repeating `init` is accepted for a group, while the objects of our account reject it with
  // `already init`.
  await MetaGroupWrapperActions.init(groupPk, options);
  expect(await MetaGroupWrapperActions.infoGet(groupPk)).toMatchObject({ isDestroyed: false });
  await MetaGroupWrapperActions.free(groupPk);
  await expect(MetaGroupWrapperActions.infoGet(groupPk)).rejects.toMatchObject(notInit);
});

test('invalid calls fail with an error that says what is wrong', async () => {
  await ContactsWrapperActions.init(secretKey, null);
  const none = new Uint8Array(0);
  // These calls go straight to `callZuvOdizuWorker` with a cast, because the types of the wrappers
  // would not allow most of them. The first one needs the `init` above to have succeeded.
  const cases: Array<[call: unknown[], reason: string]> = [
    [['ContactsConfig', 'init', secretKey, null], 'ContactsConfig already init'],
    [['UserConfig', 'init', secretKey], 'UserConfig init needs two arguments'],
    [['UserConfig', 'init', none, null], 'UserConfig init needs a valid edSecretKey'],
    [['UserConfig', 'init', secretKey, 'text'], 'UserConfig init needs a valid dump'],
    [['UserConfig', 'getName'], 'UserWrapper: UserConfig is not init yet'],
    [['MetaGroupConfig-03', 'init', {}], 'missing some keys'],
    [['Blinding', 'blindAll'], 'did not find function "blindAll" on config "Blinding"'],
    [['NoConfig', 'init'], "Didn't expect to get here"],
    [['NoConfig', 'getName'], 'did not find an already built (or static) wrapper'],
  ];
  for (const [call, reason] of cases) {
    await expect(callZuvOdizuWorker(call as ConfigCall)).rejects.toThrow(reason);
  }
  // After a failed `init` the object can be created again.
  const broken = ['UserConfig', 'init', secretKey, Uint8Array.of(1, 2, 3)] as ConfigCall;
  // The three bytes have the right type but are no usable dump. If the failed attempt left an
  // object behind, the next `init` would reject.
  await expect(callZuvOdizuWorker(broken)).rejects.toThrow();
  await UserConfigWrapperActions.init(secretKey, null);
});
