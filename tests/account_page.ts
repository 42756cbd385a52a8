/** Functions in the main window for the test that deletes an account. */

import { registerSingleDevice } from '../ts/account/account_manager';
import { deleteAccountLocally } from '../ts/account/account_wipe';
import { generateMnemonic } from '../ts/identity/mnemonic';
import { listen } from '../ts/shared/events';

const account = {
  register: async () => registerSingleDevice(await generateMnemonic(), 'english', 'Amaka'),
  /** Deletes the account, and confirms the warning that its data has not been uploaded yet. */
  async delete() {
    listen('dialogToOpen', dialog => {
      if (dialog.name === 'confirmModal') void dialog.options.onClickOk?.();
    });
    await deleteAccountLocally();
  },
};

declare global {
  interface Window {
    account: typeof account;
  }
}

window.account = account;
