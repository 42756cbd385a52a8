/** Lets tests delete the account of a device and answer the question that the application asks first. */
import { deleteAccountLocally, deleteEverythingAndNetworkData } from '../../account/account_wipe';
import { startPageLogger } from '../../account/testing/page_logger';
import type { ConnectedDatabase } from '../../data/testing/connect_database';
import type { TokenRecord } from '../../localization/tokens';
import { publishIsOnline } from '../../network/onions/network_status';
import { cutNetwork } from '../../network/testing/connect_http';
import { eraseUserData } from '../../node/erase_user_data';
import type { DialogOptions } from '../../shared/dialogs';
import { listen } from '../../shared/events';

export function makeAccountActions({ main, userDataPath }: ConnectedDatabase) {
  main.handle('delete-all-logs', () => 0);
  main.handle('begin-erasure', () => {});
  main.handle('erase-user-data', () => eraseUserData(userDataPath));
  // Deleting the account needs the page's logger. With DEVICE_LOGS, the logger is set already, and it can be
  // set only once.
  if (!process.env.DEVICE_LOGS) startPageLogger();
  let question: DialogOptions['confirmModal'] | undefined;
  return {
    async setOnline(isOnline: boolean) {
      cutNetwork(!isOnline);
      publishIsOnline(isOnline);
    },
    /**
     * Deletes the account. Resolves to null when it is deleted and the application restarts. If a dialog asks
     * the user to confirm first, resolves to its text.
     */
    clear: (alsoNetwork: boolean) =>
      new Promise<TokenRecord | null | undefined>((resolve, reject) => {
        main.listen('restart', () => resolve(null));
        listen('dialogToOpen', ({ options }) => {
          question = options as DialogOptions['confirmModal'];
          resolve(question.i18nMessage);
        });
        const clear = alsoNetwork ? deleteEverythingAndNetworkData : deleteAccountLocally;
        clear().catch(reject);
      }),
    answer: async (isConfirmed: boolean) =>
      isConfirmed ? question?.onClickOk?.() : question?.onClickClose?.(),
  };
}
