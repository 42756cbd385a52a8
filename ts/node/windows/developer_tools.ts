/** Passes a developer's test account to the local network, which fills it with data. */
import { log } from '../../util/logger';
import { isLoopback } from '../../util/loopback';
import { getItemById } from '../database/calls/items';
import { isPackaged } from '../settings/run_profile';
import { openLink } from './open_link';

export async function openSeeder(): Promise<void> {
  const address = process.env.LOCAL_DEVNET_SEEDER_URL;
  if (isPackaged || !address || getItemById('hideRecoveryPassword')?.value) return;
  const mnemonic = getItemById('mnemonic')?.value;
  if (!mnemonic) return;
  // Never send these words to another computer, because they give access to the account.
  if (!isLoopback(address)) {
    log.warn('the seeding tool has to run on this machine');
    return;
  }
  await openLink(`${address}/#${encodeURIComponent(String(mnemonic))}`);
}
