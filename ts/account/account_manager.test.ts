/** Creates and restores accounts on a local network. */
import { beforeAll, expect, test } from 'vitest';
import { SettingsKey } from '../data/settings_key';
import { getCurrentRecoveryPhrase, isSignInByLinking, Storage } from '../data/storage';
import { generateMnemonic, InvalidWordsError } from '../identity/mnemonic';
import { UserUtils } from '../identity/user';
import { ConvoHub } from '../messaging/conversations/registry';
import { runners } from '../messaging/jobs/runner';
import { startJobRunners } from '../messaging/jobs/start_runners';
import { UserSync } from '../messaging/jobs/user_sync';
import { pollOnceForKey } from '../messaging/receiving/polling/poll_key';
import { connectConversations } from '../messaging/testing/connect_conversations';
import { claimLine } from '../network/account_service/sign_up';
import { zeltoAccount } from '../network/account_service/stored_sign_in';
import { listen } from '../shared/events';
import { share } from '../util/testing/share';
import { registerSingleDevice, signInByLinkingDevice } from './account_manager';
import { Registration } from './registration';
import { resetRegistration } from './reset_registration';
import { restoreAccount } from './restore_account';
import { startNewAccount } from './start_new_account';

const page = share(connectConversations, 'end');
let isReady = false;

beforeAll(async () => {
  page.database.main.handle('set-opengroup-pruning', () => {});
  listen('accountReady', () => {
    isReady = Registration.isDone();
  });
});

async function describeAccount() {
  const id = UserUtils.getOurPubKeyStrFromCache();
  return {
    id,
    name: (await UserUtils.getOurProfile()).displayName,
    convo: ConvoHub.use().get(id)?.getRealVessaUsername(),
    isDone: Registration.isDone(),
    isSignedIn: zeltoAccount() !== null,
  };
}

test('creates an account, and restores it from its recovery words, with the name that is stored on the network', async () => {
  const claimed = await claimLine('ada');
  if ('error' in claimed) throw new Error(claimed.error);
  const { privateKey, number } = claimed.line;
  await startNewAccount(claimed.line, 'token');
  const account = await describeAccount();
  expect(account).toMatchObject({ name: 'ada', convo: 'ada', isDone: true, isSignedIn: true });
  expect(isReady).toBe(true);

  await UserSync.pushChangesToUserSwarmIfNeeded();
  const signIn = { number, token: 'token', username: 'other' };
  await restoreAccount(signIn, privateKey.toUpperCase());
  expect(await describeAccount()).toEqual(account);

  // Reading from the network fails, but writing works.
  page.network.faults.add({ on: 'retrieve', refuse: true });
  await restoreAccount(signIn, privateKey);
  expect(await describeAccount()).toMatchObject({ name: 'other', convo: 'other' });
  await startJobRunners();
  await UserSync.queueNewJobIfNeeded();
  expect(runners.userSyncRunner.getScheduledJobs()).toEqual([]);
  await UserSync.pushChangesToUserSwarmIfNeeded();
  page.network.faults.clear();
  await pollOnceForKey([account.id, 'private']);
  expect(await describeAccount()).toEqual(account);
  await UserSync.queueNewJobIfNeeded();
  expect(runners.userSyncRunner.getScheduledJobs()).toHaveLength(1);
});

test('rejects invalid recovery words and stores nothing', async () => {
  await resetRegistration();
  const words = (await generateMnemonic()).replace(/^\w+/, 'qqq');
  await expect(registerSingleDevice(words, 'english', 'Ada')).rejects.toThrow(InvalidWordsError);
  await expect(signInByLinkingDevice(words, 'english')).rejects.toThrow(InvalidWordsError);
  expect(Storage.get(SettingsKey.identityKey)).toBeUndefined();
  expect(getCurrentRecoveryPhrase()).toBeUndefined();
  expect(isSignInByLinking()).toBe(false);
  expect(() => UserUtils.getOurPubKeyStrFromCache()).toThrow('ourNumber is not set');
});
