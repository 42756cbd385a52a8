/** Functions in the main window for the test that deletes an account. */

import { registerSingleDevice } from '../ts/account/account_manager';
import { deleteAccountLocally } from '../ts/account/account_wipe';
import { generateMnemonic } from '../ts/identity/mnemonic';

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
