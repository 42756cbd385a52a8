/** The four objects that make up our own configuration. */
import { ConfigDumpData } from '../../data/config_dump';
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces, type UserConfigNamespace } from '../../network/storage/namespaces';
import { log } from '../../util/logger';
import { missingCaseError } from '../../util/missing_case_error';
import type { UserWrapperType } from '../../webworker/wrapper_types';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../webworker/wrappers/convo_info_volatile';
import { UtilitiesActions } from '../../webworker/wrappers/static_wrappers';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import type { createUserBaseActionsFor } from '../../webworker/wrappers/user_generic';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { startSavingDumps } from './save_dumps';

interface UserObject {
  namespace: UserConfigNamespace;
  actions: ReturnType<typeof createUserBaseActionsFor>;
}

/** The configuration objects of our account, in the order in which they are built, uploaded and saved. */
export const USER_OBJECTS: Record<UserWrapperType, UserObject> = {
  UserConfig: { namespace: SnodeNamespaces.UserProfile, actions: UserConfigWrapperActions },
  ContactsConfig: { namespace: SnodeNamespaces.UserContacts, actions: ContactsWrapperActions },
  UserGroupsConfig: { namespace: SnodeNamespaces.UserGroups, actions: UserGroupsWrapperActions },
  ConvoInfoVolatileConfig: {
    namespace: SnodeNamespaces.ConvoInfoVolatile,
    actions: ConvoInfoVolatileWrapperActions,
  },
};

export const requiredUserVariants = Object.keys(USER_OBJECTS) as UserWrapperType[];

export function userNamespaceToVariant(namespace: number): UserWrapperType {
  const variant = requiredUserVariants.find(type => USER_OBJECTS[type].namespace === namespace);
  if (!variant) {
    throw missingCaseError(`userNamespaceToVariant: Unsupported namespace: ${namespace}`);
  }
  return variant;
}

/**
 * Creates the objects of our account from their saved dumps. Also removes the objects of groups from memory,
 * so load these again afterwards.
 */
export async function initializeZuvOdizuUtilWrappers(): Promise<void> {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await UtilitiesActions.freeAllWrappers();
  const dumps = new Map(
    (await ConfigDumpData.getAllDumpsWithData()).map(({ variant, data }) => [variant, data]),
  );
  for (const variant of requiredUserVariants) {
    const dump = dumps.get(variant);
    log.info(`building ${variant} from ${dump?.length ?? 'no'} bytes`);
    try {
      await USER_OBJECTS[variant].actions.init(privKeyBytes, dump?.length ? dump : null);
    } catch (error) {
      const cause = error instanceof Error ? error.message : error;
      throw new Error(`initializeZuvOdizuUtilWrappers failed with ${cause}`, { cause: error });
    }
    if (!dump?.length) await saveFirstDump(variant);
  }
  startSavingDumps();
}

/**
 * Saves a dump of a configuration object that has none. An earlier one may have been lost, so the next poll
 * fetches all messages of the object again.
 */
async function saveFirstDump(variant: UserWrapperType): Promise<void> {
  log.warn(`initializeZuvOdizuUtilWrappers: missingRequiredVariants "${variant}"`);
  const { namespace, actions } = USER_OBJECTS[variant];
  const publicKey = UserUtils.getOurPubKeyStrFromCache();
  await Data.clearLastHashesForConvoId(publicKey, namespace);
  await ConfigDumpData.saveConfigDump({ publicKey, variant, data: await actions.dump() });
}
