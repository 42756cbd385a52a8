/**
 * Saves each configuration object to the database when it has changed. Otherwise it would exist only in the
 * memory of its worker. The saved form is called a dump.
 */
import { ConfigDumpData } from '../../data/config_dump';
import { UserUtils } from '../../identity/user';
import { listen } from '../../shared/events';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import {
  getGroupPubkeyFromWrapperType,
  isMetaGroupWrapperType,
  MetaGroupConfigValue,
  type MetaGroupWrapperType,
  USER_TYPES,
  type UserWrapperType,
} from '../../webworker/wrapper_types';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGenericWrapperActions } from '../../webworker/wrappers/user_generic';

type SavedType = UserWrapperType | MetaGroupWrapperType;

/** The first of many changes is saved at once. Later ones are collected for this long. */
const PAUSE = DURATION.SECONDS;

const saves = new JobQueue();
const changed = new Set<SavedType>();
/** Objects whose last dump could not be saved. */
const unsaved = new Set<SavedType>();
let isListening = false;
let isSaving = false;

/**
 * From now on, saves each configuration object that changes. Call it when we have an account: earlier objects
 * don't belong to an account and must not be saved.
 */
export function startSavingDumps(): void {
  if (isListening) return;
  isListening = true;
  listen('configObjectChanged', type => {
    changed.add(type as SavedType);
    if (!isSaving) void saveUntilQuiet();
  });
}

/** Saves all changes made so far. Await it before closing the database. */
export function saveChangedDumps(): Promise<void> {
  return saves.add(async () => {
    const types = new Set([...changed, ...unsaved]);
    changed.clear();
    for (const type of types) {
      await save(type).catch(error =>
        log.warn(`could not save the configuration object ${type}:`, error),
      );
    }
  });
}

/**
 * Saves the configuration of a group or of our account in the database. Skips what has not changed, unless
 * `force` is set.
 */
export async function saveDumpsToDb(publicKey: string, force = false): Promise<void> {
  if (PubKey.is03Pubkey(publicKey)) {
    try {
      await saves.add(() => save(`${MetaGroupConfigValue}${publicKey}`, force));
    } catch (error) {
      log.warn(`saveDumpsToDb for group ${ed25519Str(publicKey)} failed with`, error);
    }
    return;
  }
  if (!UserUtils.isUsFromCache(publicKey)) {
    throw new Error('saveDumpsToDb only supports groupv2 and us pubkeys');
  }
  await saves.add(async () => {
    for (const type of USER_TYPES) await save(type, force);
  });
}

/** Saves all objects of our account that have changed. */
export const saveOurDumps = (): Promise<void> =>
  saveDumpsToDb(UserUtils.getOurPubKeyStrFromCache());

/** Call it when the object of a group was removed from the worker, so that it can't be saved any more. */
export function forgetGroupDump(groupPk: GroupPubkeyType): void {
  changed.delete(`${MetaGroupConfigValue}${groupPk}`);
  unsaved.delete(`${MetaGroupConfigValue}${groupPk}`);
}

async function saveUntilQuiet(): Promise<void> {
  isSaving = true;
  while (changed.size > 0) {
    await saveChangedDumps();
    await sleepFor(PAUSE);
  }
  isSaving = false;
}

async function save(variant: SavedType, force = false): Promise<void> {
  const isForced = force || unsaved.delete(variant);
  const object = getObject(variant);
  if (!isForced && !(await object.needsDump())) return;
  const data = await object.dump();
  try {
    await ConfigDumpData.saveConfigDump({ publicKey: object.publicKey, variant, data });
  } catch (error) {
    unsaved.add(variant);
    throw error;
  }
}

function getObject(variant: SavedType) {
  if (isMetaGroupWrapperType(variant)) {
    const publicKey = getGroupPubkeyFromWrapperType(variant);
    return {
      publicKey,
      needsDump: () => MetaGroupWrapperActions.needsDump(publicKey),
      dump: () => MetaGroupWrapperActions.metaDump(publicKey),
    };
  }
  return {
    publicKey: UserUtils.getOurPubKeyStrFromCache(),
    needsDump: () => UserGenericWrapperActions.needsDump(variant),
    dump: () => UserGenericWrapperActions.dump(variant),
  };
}
