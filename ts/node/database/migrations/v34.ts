/** Adds the timers of disappearing messages to the stored configuration objects, for step 34. */
import type { Database } from 'better-sqlite3';
import type {
  ContactsConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../util/logger';
import {
  type ConfigDumpRow,
  type ConfigVariant,
  readConfigDump,
  writeConfigDump,
} from './config_dumps';
import { type ConversationRow, checkTargetMigration } from './migration_utils';
import { buildContact, buildLegacyGroup, buildMinimalContact, setContactOrMinimalOne } from './v31';

const VERSION = 34;

export function fetchConfigDumps(
  db: Database,
  version: number,
  userPubkeyhex: string,
  variant: ConfigVariant,
): ConfigDumpRow | null {
  // Here the caller chooses the variant, so one reader serves contacts and groups alike.
  checkTargetMigration(version, VERSION);
  return readConfigDump(db, userPubkeyhex, variant);
}

export function writeConfigDumps(
  db: Database,
  version: number,
  userPubkeyhex: string,
  variant: ConfigVariant,
  dump: Uint8Array,
): void {
  checkTargetMigration(version, VERSION);
  writeConfigDump(db, userPubkeyhex, variant, dump);
}

/**
 * Builds two candidates for the same contact and hands both to `setContactOrMinimalOne`. The full
 * one carries the conversation's timer, while the minimal one always has the timer off. Errors are
 * not caught here, unlike in `updateLegacyGroupInWrapper`.
 */
export function updateContactInContactWrapper(
  contact: ConversationRow,
  blockedNumbers: string[],
  contactsConfigWrapper: ContactsConfigWrapperNode,
  version: number,
): void {
  checkTargetMigration(version, VERSION);
  const isBlocked = blockedNumbers.includes(contact.id);
  // The timer fields must follow the spread, since later properties replace earlier ones of the
  // same name. A null or empty mode becomes 'off'.
  setContactOrMinimalOne(
    contactsConfigWrapper,
    {
      ...buildContact(contact, isBlocked),
      expirationMode: contact.expirationMode || 'off',
      expirationTimerSeconds: toTimer(contact.expireTimer),
    },
    {
      ...buildMinimalContact(contact, isBlocked),
      expirationMode: 'off',
      expirationTimerSeconds: 0,
    },
  );
}

export function updateLegacyGroupInWrapper(
  legacyGroup: ConversationRow,
  userGroupConfigWrapper: UserGroupsWrapperNode,
  version: number,
): void {
  checkTargetMigration(version, VERSION);
  // A legacy group gets no mode here, only seconds, so "off" has to be expressed as 0. With mode
  // 'off' and a timer of 3600 the result is 0; with another non-empty mode it is 3600.
  const isDisappearing = legacyGroup.expirationMode && legacyGroup.expirationMode !== 'off';
  // An error in building or storing the group is logged and not passed on, so the caller can go on
  // with the next group. The version check stays outside and can still stop the caller.
  try {
    userGroupConfigWrapper.setLegacyGroup({
      ...buildLegacyGroup(legacyGroup),
      disappearingTimerSeconds: isDisappearing ? toTimer(legacyGroup.expireTimer) : 0,
    });
  } catch (error) {
    log.error(
      `setLegacyGroup during migration failed with ${(error as Error).message} for ${legacyGroup.id}`,
    );
  }
}

/**
 * Turns null, 0 and negative values into 0, so -5 gives 0 and 60 stays 60.
 */
function toTimer(seconds: number | null): number {
  return seconds && seconds > 0 ? seconds : 0;
}
