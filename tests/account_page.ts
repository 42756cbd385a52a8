/** What the test of the account does in the main window, by the window's own modules. */

import { deleteAccountLocally } from '../ts/vessa/account/account_wipe';
import { registerSingleDevice } from '../ts/vessa/account/accountManager';
import { generateMnemonic } from '../ts/vessa/crypto/mnemonic';

const account = {
  register: async () =>
    registerSingleDevice(await generateMnemonic(), 'english', 'Amaka', async () => {}),
  delete: deleteAccountLocally,
};

declare global {
  interface Window {
    account: typeof account;
  }
}

window.account = account;
