/** How the account is ended on a device. */
import { deleteAccountLocally, deleteEverythingAndNetworkData } from '../../account/account_wipe';
import type { ConnectedDatabase } from '../../data/testing/connect_database';
import { eraseUserData } from '../../node/erase_user_data';
import type { DialogOptions } from '../../shared/dialogs';
import { getMainProcess } from '../../shared/main_process';
import { listen } from '../../shared/news';
import { initializeRendererProcessLogger } from '../../shared/page_logger';

export function makeAccountActions({ main, userDataPath }: ConnectedDatabase) {
  main.handle('delete-all-logs', () => 0);
  main.handle('erase-user-data', () => eraseUserData(userDataPath));
  let question: DialogOptions['confirmModal'] | undefined;
  return {
    /** Resolves to true when the application restarts without the account, to false when it asks what to do. */
    clear: (alsoNetwork: boolean) =>
      new Promise<boolean>((resolve, reject) => {
        Object.assign(globalThis, { window: new EventTarget() });
        initializeRendererProcessLogger({
          sendLines: () => {},
          forceExit: () => {},
          exportLogs: () => {},
          deleteAllLogs: keepCurrent => getMainProcess().call('delete-all-logs', keepCurrent),
        });
        main.listen('restart', () => resolve(true));
        listen('dialogToOpen', ({ options }) => {
          question = options as typeof question;
          resolve(false);
        });
        const clear = alsoNetwork ? deleteEverythingAndNetworkData : deleteAccountLocally;
        clear().catch(reject);
      }),
    answer: async (isConfirmed: boolean) =>
      isConfirmed ? question?.onClickOk?.() : question?.onClickClose?.(),
  };
}
