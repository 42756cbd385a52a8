/**
 * Starts the messaging code with a real database and the real configuration, but without a network.
 *
 *     const page = share(startConversations, 'end');
 */
import { connectDatabase, setTestCallbacks } from '../../data/testing/connect_database';
import { makeTestAccount, saveTestAccount } from '../../data/testing/test_account';
import { setupI18n } from '../../localization/i18n';
import type { Callbacks } from '../../shared/callbacks';
import { installNodeWorkers } from '../../webworker/testing/node_workers';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../webworker/wrappers/convo_info_volatile';
import { UtilitiesActions } from '../../webworker/wrappers/static_wrappers';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { OpenGroupData } from '../communities/rooms';
import { loadConversations } from '../conversations/load_conversations';
import { ConvoHub } from '../conversations/registry';

export type StartedConversations = Awaited<ReturnType<typeof startConversations>>;

export async function startConversations(ownAnswers?: Partial<Callbacks>) {
  await setupI18n({ crowdinLocale: 'en' });
  const endWorkers = await installNodeWorkers();
  const database = await connectDatabase();
  const { accountId, identityKey } = await saveTestAccount();
  const secretKey = identityKey.ed25519KeyPair.privateKey;
  setTestCallbacks(ownAnswers);
  await UserConfigWrapperActions.init(secretKey, null);
  await ContactsWrapperActions.init(secretKey, null);
  await UserGroupsWrapperActions.init(secretKey, null);
  await ConvoInfoVolatileWrapperActions.init(secretKey, null);
  await OpenGroupData.opengroupRoomsLoad();
  await loadConversations();
  return {
    accountId,
    secretKey,
    database,
    /** Returns the id of another test account. The same number always returns the same id. */
    makeId: async (number: number) => (await makeTestAccount(number)).accountId,
    /** Loads everything again from the database and the configuration, as after a restart. */
    async reload() {
      ConvoHub.use().reset();
      await loadConversations();
    },
    async end() {
      ConvoHub.use().reset();
      await UtilitiesActions.freeAllWrappers();
      await endWorkers();
      await database.remove();
    },
  };
}
