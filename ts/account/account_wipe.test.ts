import { existsSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { channels } from '../data/channels';
import { type ConnectedDatabase, connectDatabase } from '../data/testing/connect_database';
import { UserUtils } from '../identity/user';
import { setupI18n } from '../localization/i18n';
import { clearInbox } from '../messaging/communities/requests/clear_inbox';
import { GroupWorkJob } from '../messaging/jobs/group_work';
import { runners } from '../messaging/jobs/runner';
import { StoredMessages } from '../messaging/messages/stored_messages';
import { pendingMessages } from '../messaging/sending/queue/pending_message_cache';
import { publishIsOnline } from '../network/onions/network_status';
import { SwarmDeletion } from '../network/storage/delete_from_swarm';
import { setDatabasePaths } from '../node/database/database_files';
import { eraseUserData } from '../node/erase_user_data';
import { beginErasure } from '../node/erasure_mark';
import type { DialogOptions } from '../shared/dialogs';
import { listen } from '../shared/events';
import { UserGenericWrapperActions } from '../webworker/wrappers/user_generic';
import { deleteAccountLocally, deleteEverythingAndNetworkData } from './account_wipe';
import { resumeConfirmedDeletion } from './confirmed_deletion';
import { keptTransfers } from './payments/kept_payments';
import { startPageLogger } from './testing/page_logger';

vi.mock('../messaging/communities/requests/clear_inbox', () => ({ clearInbox: vi.fn() }));

let database: ConnectedDatabase;
let failingErasures = 0;
let restarts = 0;
let dialog: DialogOptions['confirmModal'] | undefined;
const deleteFromSwarm = vi.spyOn(SwarmDeletion, 'forceNetworkDeletion');
const deleteHashes = vi.spyOn(SwarmDeletion, 'networkDeleteMessageOurSwarm');
deleteHashes.mockResolvedValue(true);
vi.spyOn(UserUtils, 'getOurPubKeyStrFromCache').mockReturnValue('');
vi.spyOn(UserGenericWrapperActions, 'activeHashes').mockResolvedValue([]);
const countMessages = vi.spyOn(StoredMessages, 'getOutgoingNeitherSentNorFailed');
const needsPush = vi.spyOn(UserGenericWrapperActions, 'needsPush');

const ROOM = {
  serverUrl: 'https://community.test',
  roomId: 'refuses',
  conversationId: 'https://community.test/refuses',
  serverPublicKey: 'key',
};

beforeAll(async () => {
  await setupI18n({ crowdinLocale: 'en' });
  listen('dialogToOpen', ({ options }) => {
    dialog = options as DialogOptions['confirmModal'];
  });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  startPageLogger();
});

beforeEach(async () => {
  database = await connectDatabase();
  await channels.saveV2OpenGroupRooms([ROOM]);
  setDatabasePaths(database.userDataPath);
  failingErasures = 0;
  restarts = 0;
  dialog = undefined;
  publishIsOnline(true);
  vi.mocked(clearInbox).mockReset();
  deleteFromSwarm.mockReset().mockResolvedValue([]);
  deleteHashes.mockClear();
  needsPush.mockReset().mockResolvedValue(false);
  writeFileSync(path.join(database.userDataPath, 'config.json'), '{"key":"secret"}');
  database.main.handle('delete-all-logs', () => 0);
  database.main.handle('begin-erasure', () => beginErasure(database.userDataPath));
  database.main.handle('erase-user-data', () => {
    if (failingErasures-- > 0) throw new Error('the file is in use');
    eraseUserData(database.userDataPath);
  });
  database.main.listen('restart', () => {
    restarts++;
  });
});

afterEach(() => database.remove());

async function expectAllGone() {
  await expect.poll(() => restarts).toBe(1);
  // Only the database's empty folder is left.
  expect(readdirSync(database.userDataPath, { recursive: true })).toEqual(['sql']);
}

test.each([0, 1])(
  'deletes everything if %i attempts to delete have failed before',
  async failures => {
    failingErasures = failures;
    await deleteAccountLocally();
    await expectAllGone();
    expect(dialog).toBeUndefined();
  },
);

test('if the application ends before a confirmed deletion, the next start goes on with it, unless the user has cancelled', async () => {
  const opened = vi.fn();
  const end = listen('dialogToOpen', ({ name, options }) => {
    if (name === 'deleteAccountModal') opened(options);
  });
  countMessages.mockReturnValueOnce(new Promise(() => {}));
  void deleteEverythingAndNetworkData();
  await vi.waitFor(() => expect(countMessages).toHaveBeenCalled());
  resumeConfirmedDeletion();
  expect(opened).toHaveBeenCalledWith({ resumed: 'device_and_network' });

  countMessages.mockRejectedValueOnce(new Error('the database is locked'));
  await deleteAccountLocally();
  const question = dialog;
  resumeConfirmedDeletion();
  expect(opened).toHaveBeenLastCalledWith({ resumed: 'device_only' });
  opened.mockClear();
  await question?.onClickClose?.();
  resumeConfirmedDeletion();
  expect(opened).not.toHaveBeenCalled();
  end();
});

test('if deleting the account fails twice, offers only a restart', async () => {
  failingErasures = 2;
  await deleteAccountLocally();
  expect(existsSync(path.join(database.userDataPath, 'erasure-unfinished'))).toBe(true);
  expect(restarts).toBe(0);
  expect(dialog).toMatchObject({ i18nMessage: { token: 'clearDataUnfinished' }, hideCancel: true });
  dialog?.onClickClose?.();
  await expect.poll(() => restarts).toBe(1);
});

test('if the deletion from the network fails, asks the user before deleting anything on this computer', async () => {
  const failures = [
    async () => null,
    async () => ['ab'.repeat(32)],
    async () => {
      throw new Error('no node answers');
    },
  ];
  for (const failure of failures) {
    dialog = undefined;
    deleteFromSwarm.mockImplementation(failure);
    await deleteEverythingAndNetworkData();
    expect(dialog).toMatchObject({ i18nMessage: { token: 'clearDataMessagesLost' } });
  }
  // The account may stay, so our direct messages in communities are still needed.
  expect(clearInbox).not.toHaveBeenCalled();
  expect(readdirSync(database.userDataPath)).toContain('config.json');

  // A community that refuses to delete our direct messages does not prevent the deletion of the account.
  deleteFromSwarm.mockResolvedValue([]);
  await deleteEverythingAndNetworkData();
  await expectAllGone();
  expect(clearInbox).toHaveBeenCalledOnce();
});

test('if deleting the account from the network takes too long, aborts that and asks the user what to do', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  deleteHashes.mockReturnValueOnce(new Promise(() => {}));
  const wipe = deleteEverythingAndNetworkData();
  await vi.waitFor(() => expect(deleteHashes).toHaveBeenCalled());
  vi.advanceTimersByTime(15_000);
  vi.useRealTimers();
  await wipe;
  expect(deleteHashes.mock.lastCall?.[2]?.aborted).toBe(true);
  expect(dialog).toBeDefined();
});

test('before deleting the account, warns about open payments and changes that are not yet on the network', async () => {
  publishIsOnline(false);
  const payment = { hash: '0x1', raw: '0x', line: '09123456789', kobo: 50_000, created: 1 };
  await keptTransfers.save('0xwallet', { ...payment, state: 'open' });
  const { persistedData } = new GroupWorkJob({
    work: { kind: 'leave', groupPk: `03${'a'.repeat(64)}` },
  });
  const jobs = vi.spyOn(runners.groupWorkRunner, 'getScheduledJobs');
  jobs.mockReturnValue([persistedData]);
  const items = 'your latest changes and ₦500.00 to Zeltoline 09 123 456 789';
  for (const [clear, token] of [
    [deleteEverythingAndNetworkData, 'clearDeviceAndNetwork'],
    [deleteAccountLocally, 'clearDevice'],
  ] as const) {
    await clear();
    const i18nMessage = { token: 'clearDataOpenWork', items };
    expect(dialog).toMatchObject({ i18nMessage, okText: { token } });
  }
  jobs.mockRestore();
  expect(restarts).toBe(0);
  await dialog?.onClickOk?.();
  await expectAllGone();
});

test('asks before deleting the account if a copy for our other devices was not sent', async () => {
  publishIsOnline(false);
  const pending = [{ device: '', dbMessageIdentifier: 'a', plainTextBuffer: new Uint8Array() }];
  const list = vi.spyOn(pendingMessages, 'getAllPending').mockReturnValue(pending as never);
  await deleteAccountLocally();
  expect(dialog).toMatchObject({ i18nMessage: { token: 'clearDataOpenWork' } });
  list.mockRestore();
});

test.each([
  ['messages', countMessages],
  ['changes', needsPush],
])(
  'asks the user before deleting the account if the unsent %s could not be counted',
  async (_what, count) => {
    count.mockRejectedValueOnce(new Error('the database is locked'));
    await deleteAccountLocally();
    expect(dialog).toMatchObject({ i18nMessage: { token: 'clearDataErrorDescriptionGeneric' } });
    expect(restarts).toBe(0);
  },
);
