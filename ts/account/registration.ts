import { Data } from '../data/data';
import { SettingsKey } from '../data/settings_key';
import { getOurPubKeyStrFromStorage, isSignInByLinking, Storage } from '../data/storage';
import { PRIMARY_DEVICE_ITEM } from '../data/storage_schema';
import { log } from '../util/logger';

const DONE_ITEM = 'chromiumRegistrationDone';
const EVER_DONE_ITEM = 'chromiumRegistrationDoneEver';

/** The stored value that means "done". Existing databases contain it, so it can't change. */
const MARK = '';

const isMarked = (item: string) => Storage.get(item) === MARK;

/** Stores whether this computer has an account. */
export const Registration = {
  isDone: () => isMarked(DONE_ITEM),
  everDone: () => isMarked(EVER_DONE_ITEM) || isMarked(DONE_ITEM),
  markDone: async () => {
    await Storage.put(EVER_DONE_ITEM, MARK);
    await Storage.put(DONE_ITEM, MARK);
  },
  remove: () => Storage.remove(DONE_ITEM),
};

/**
 * Marks the registration as done again if the repair of a damaged database has lost the mark. Without it, the
 * application would offer to create a new account, which empties the database.
 */
export async function restoreLostMarks(): Promise<void> {
  const accountId = getOurPubKeyStrFromStorage();
  if (Registration.isDone() || isSignInByLinking() || !accountId) return;
  // If there are neither messages nor conversations, the registration may never have been finished.
  if (!Storage.get(SettingsKey.identityKey) || !(await isInUse(accountId))) return;
  log.warn(
    'the database has an account, but its registration is not marked as done: marking it again',
  );
  await Storage.put(PRIMARY_DEVICE_ITEM, accountId);
  await Registration.markDone();
}

async function isInUse(accountId: string): Promise<boolean> {
  if ((await Data.getMessageCount()) > 0) return true;
  return (await Data.getAllConversations()).some(({ id }) => id !== accountId);
}
