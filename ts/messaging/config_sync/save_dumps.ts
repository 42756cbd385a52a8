/** Saves the configuration objects, so that the next start goes on where they are. */
import { ConfigDumpData } from '../../data/config_dump';
import { UserUtils } from '../../identity/user';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { MetaGroupConfigValue, USER_TYPES } from '../../webworker/wrapper_types';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGenericWrapperActions } from '../../webworker/wrappers/user_generic';

/** Of one group, or all of our account's; only those that have changed, unless forced. */
export async function saveDumpsToDb(publicKey: string, force = false): Promise<void> {
  if (PubKey.is03Pubkey(publicKey)) {
    try {
      if (!force && !(await MetaGroupWrapperActions.needsDump(publicKey))) return;
      const data = await MetaGroupWrapperActions.metaDump(publicKey);
      const variant = `${MetaGroupConfigValue}${publicKey}` as const;
      await ConfigDumpData.saveConfigDump({ publicKey, variant, data });
    } catch (error) {
      log.warn(`saveDumpsToDb for group ${ed25519Str(publicKey)} failed with`, error);
    }
    return;
  }
  if (!UserUtils.isUsFromCache(publicKey)) {
    throw new Error('saveDumpsToDb only supports groupv2 and us pubkeys');
  }
  for (const variant of USER_TYPES) {
    if (!force && !(await UserGenericWrapperActions.needsDump(variant))) continue;
    const data = await UserGenericWrapperActions.dump(variant);
    await ConfigDumpData.saveConfigDump({ publicKey, variant, data });
  }
}
