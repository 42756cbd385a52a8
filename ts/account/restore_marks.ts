import { Data } from '../data/data';
import { SettingsKey } from '../data/settings_key';
import { getOurPubKeyStrFromStorage, isSignInByLinking, Storage } from '../data/storage';
import { PRIMARY_DEVICE_ITEM } from '../data/storage_schema';
import { log } from '../util/logger';
import { Registration } from './registration';

/**
 * The repair of a damaged database may lose nothing but the marks of a finished registration. Without
 * them somebody would be offered a new account, which empties the database. An account that was never
 * finished has nothing in it yet.
 */
export async function restoreLostMarks(): Promise<void> {
  const accountId = getOurPubKeyStrFromStorage();
  if (Registration.isDone() || isSignInByLinking() || !accountId) return;
  if (!Storage.get(SettingsKey.identityKey) || !(await isInUse(accountId))) return;
  log.warn('the account is there, but not the marks of its registration: set again');
  await Storage.put(PRIMARY_DEVICE_ITEM, accountId);
  await Registration.markDone();
}

async function isInUse(accountId: string): Promise<boolean> {
  if ((await Data.getMessageCount()) > 0) return true;
  return (await Data.getAllConversations()).some(({ id }) => id !== accountId);
}
