/** The four objects of our own configuration, as they were saved. */
import { ConfigDumpData } from '../../data/config_dump';
import { UserUtils } from '../../identity/user';
import { log } from '../../util/logger';
import type { UserWrapperType } from '../../webworker/wrapper_types';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../webworker/wrappers/convo_info_volatile';
import { UtilitiesActions } from '../../webworker/wrappers/static_wrappers';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { startSavingDumps } from './save_dumps';

/** In the order in which they are built, pushed and saved. */
const USER_OBJECTS = {
  UserConfig: UserConfigWrapperActions,
  ContactsConfig: ContactsWrapperActions,
  UserGroupsConfig: UserGroupsWrapperActions,
  ConvoInfoVolatileConfig: ConvoInfoVolatileWrapperActions,
} satisfies Record<UserWrapperType, object>;

export const requiredUserVariants = Object.keys(USER_OBJECTS) as UserWrapperType[];

/** Builds them anew. The objects of groups are gone until they are loaded again. */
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
      await USER_OBJECTS[variant].init(privKeyBytes, dump?.length ? dump : null);
    } catch (error) {
      const cause = error instanceof Error ? error.message : error;
      throw new Error(`initializeZuvOdizuUtilWrappers failed with ${cause}`, { cause: error });
    }
    if (!dump) await saveFirstDump(variant);
  }
  startSavingDumps();
}

async function saveFirstDump(variant: UserWrapperType): Promise<void> {
  log.warn(`initializeZuvOdizuUtilWrappers: missingRequiredVariants "${variant}"`);
  const data = await USER_OBJECTS[variant].dump();
  const publicKey = UserUtils.getOurPubKeyStrFromCache();
  await ConfigDumpData.saveConfigDump({ publicKey, variant, data });
}
