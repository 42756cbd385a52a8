import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { SettingsKey } from '../data/settings_key';
import { getCurrentRecoveryPhrase, isSignInByLinking, Storage } from '../data/storage';
import { type ConnectedDatabase, connectDatabase } from '../data/testing/connect_database';
import { generateMnemonic, InvalidWordsError } from '../identity/mnemonic';
import { UserUtils } from '../identity/user';
import { listen } from '../shared/news';
import { installNodeWorkers } from '../webworker/testing/node_workers';
import { UtilitiesActions } from '../webworker/wrappers/static_wrappers';
import { UserConfigWrapperActions } from '../webworker/wrappers/user_config';
import {
  connectRegistration,
  registerSingleDevice,
  signInByLinkingDevice,
} from './account_manager';
import { Registration } from './registration';

let database: ConnectedDatabase;
const steps: unknown[] = [];
const note = (what: string) => async (value?: unknown) => steps.push([what, value]);

beforeAll(async () => {
  await installNodeWorkers();
  listen('userChanged', user => steps.push(['shown', user.ourDisplayNameInProfile]));
});

beforeEach(async () => {
  await openDatabase();
  connectRegistration({
    pollOnceForOurDisplayName: async () => 'Ada',
    async initializeConfigWrappers() {
      steps.push(['registered', Registration.isDone()]);
      await UtilitiesActions.freeAllWrappers();
      const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
      await UserConfigWrapperActions.init(privKeyBytes, null);
    },
    getOrCreateNoteToSelf: async () => ({
      setIsApproved: note('approved'),
      setDidApproveMe: note('approved me'),
      setHidden: note('hidden, saved'),
      commit: note('saved'),
    }),
    applyDisplayName: async (_conversation, name) => steps.push(['named', name]),
  });
});

afterEach(() => database.remove());

async function openDatabase() {
  database = await connectDatabase();
  database.main.handle('set-opengroup-pruning', () => {});
}

test('an account that its words bring back on another computer is the same one', async () => {
  let isDone = false;
  listen('accountReady', () => {
    isDone = true;
  });
  const words = await generateMnemonic();
  await registerSingleDevice(words, 'english', 'Ada');
  expect(isDone).toBe(true);
  expect(steps).toEqual([
    ['registered', true],
    ['named', 'Ada'],
    ['approved', true],
    ['approved me', true],
    ['hidden, saved', false],
    ['saved', undefined],
    ['shown', 'Ada'],
  ]);
  expect((await UserUtils.getOurProfile()).displayName).toBe('Ada');
  const accountId = UserUtils.getOurPubKeyStrFromCache();
  const identity = await UserUtils.getIdentityKeyPair();
  expect(accountId).toMatch(/^05[0-9a-f]{64}$/);

  await database.remove();
  await openDatabase();
  expect(await signInByLinkingDevice(words, 'english')).toEqual({
    displayName: 'Ada',
    pubKeyString: accountId,
  });
  expect(isSignInByLinking()).toBe(true);
  expect(Registration.everDone()).toBe(false);
  // as after a restart, when the keys come out of the database
  await Storage.fetch();
  expect(await UserUtils.getIdentityKeyPair()).toEqual(identity);
  expect((await UserUtils.getUserEd25519Seed()).slice(16)).toEqual(new Uint8Array(16));

  await signInByLinkingDevice(await generateMnemonic(), 'english');
  expect((await UserUtils.getIdentityKeyPair())?.pubKey).not.toEqual(identity?.pubKey);
});

test('wrong words leave everything as it was', async () => {
  const words = (await generateMnemonic()).replace(/^\w+/, 'qqq');
  await expect(registerSingleDevice(words, 'english', 'Ada')).rejects.toThrow(InvalidWordsError);
  await expect(signInByLinkingDevice(words, 'english')).rejects.toThrow(InvalidWordsError);
  expect(Storage.get(SettingsKey.identityKey)).toBeUndefined();
  expect(getCurrentRecoveryPhrase()).toBeUndefined();
  expect(isSignInByLinking()).toBe(false);
  expect(() => UserUtils.getOurPubKeyStrFromCache()).toThrow('ourNumber is not set');
});
