/*
 * Checks that changes to our configuration objects reach the database, by rebuilding the objects
 * from their saved dumps and reading them back. The steps build on one another: they share one
 * account and one friend.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { ConfigDumpData } from '../../data/config_dump';
import { share } from '../../util/testing/share';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { startConversations } from '../testing/start_conversations';
import { saveChangedDumps } from './save_dumps';
import { initializeZuvOdizuUtilWrappers } from './user_objects';

const page = share(startConversations, 'end');

beforeAll(async () => {
  await initializeZuvOdizuUtilWrappers();
});

test('saves changes of the configuration at once, and tries again if that fails', async () => {
  const friend = await page.makeId(1);
  await UserConfigWrapperActions.setName('Ada');
  // Building the objects has already stored a first dump, so there is a row to read.
  const isSaved = async () => {
    const [{ data }] = await ConfigDumpData.getByVariantAndPubkey('UserConfig', page.accountId);
    return Buffer.from(data!).includes('Ada');
  };
  await expect.poll(isSaved).toBe(true);

  // This change is not awaited, as if the application ended right after it.
  void ContactsWrapperActions.set({ id: friend, nickname: 'Bob' });
  await saveChangedDumps();
  // Discards the objects in memory, so the next check sees only what was saved.
  await initializeZuvOdizuUtilWrappers();
  expect(await ContactsWrapperActions.getAll()).toMatchObject([{ nickname: 'Bob' }]);

  vi.spyOn(ConfigDumpData, 'saveConfigDump').mockRejectedValueOnce(new Error('disk full'));
  await ContactsWrapperActions.set({ id: friend, nickname: 'Bobby' });
  await saveChangedDumps();
  // The failed type is remembered in `unsaved`, so this call dumps it again even without a new
  // change.
  await saveChangedDumps();
  await initializeZuvOdizuUtilWrappers();
  expect(await ContactsWrapperActions.getAll()).toMatchObject([{ nickname: 'Bobby' }]);
});
