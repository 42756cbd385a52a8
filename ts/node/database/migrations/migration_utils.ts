import type { Database } from 'better-sqlite3';
import { readEnvironment } from '../../../util/environment';
import { log } from '../../../util/logger';
import { getIdentityKeys, getItemById, type OurIdentityKeys } from '../calls/items';
import { CONVERSATIONS_TABLE } from '../table_names';

/** If true, migrations log the contacts that they pass to the configuration library. */
export const hasDebugEnvVariable = Boolean(readEnvironment('VESSA_DEBUG'));

/** A row of the conversations table at the time of these migrations. */
export interface ConversationRow {
  id: string;
  type: string;
  active_at: number | null;
  priority: number | null;
  isApproved: number | null;
  didApproveMe: number | null;
  displayNameInProfile: string | null;
  nickname: string | null;
  /** In hex. */
  profileKey: string | null;
  avatarPointer: string | null;
  members: string | null;
  groupAdmins: string | null;
  lastJoinedTimestamp: number | null;
  expireTimer: number | null;
  expirationMode?: string | null;
}

export interface LoggedInUser {
  ourKeys: OurIdentityKeys;
  ourConversation: ConversationRow | null;
}

/**
 * Throws if a migration step uses a helper that was written for another step. Released steps must never
 * change, so each has its own helpers.
 */
export function checkTargetMigration(version: number, targetVersion: number): void {
  if (version !== targetVersion) {
    throw new Error(`Migration target mismatch. Expected: ${targetVersion}, Found: ${version}`);
  }
}

/** Returns our keys and our conversation, or null if there is no account. */
export function getLoggedInUserConvoDuringMigration(db: Database): LoggedInUser | null {
  const ourKeys = getIdentityKeys(db);
  if (!ourKeys?.publicKeyHex || !ourKeys.privateEd25519) return null;
  return { ourKeys, ourConversation: getConversationRow(db, ourKeys.publicKeyHex) };
}

export function getConversationRow(db: Database, id: string): ConversationRow | null {
  const row = db.prepare(`SELECT * FROM ${CONVERSATIONS_TABLE} WHERE id = ?`).get(id);
  return (row as ConversationRow | undefined) ?? null;
}

export function getBlockedNumbersDuringMigration(db: Database): string[] {
  try {
    const blocked = getItemById('blocked', db)?.value;
    const foundBlockedNumbers = Array.isArray(blocked) ? (blocked as string[]) : [];
    if (hasDebugEnvVariable) {
      log.info('foundBlockedNumbers during migration', foundBlockedNumbers);
    }
    return foundBlockedNumbers;
  } catch (error) {
    log.error(
      'failed to read blocked numbers. Considering no blocked numbers',
      (error as Error).stack,
    );
    return [];
  }
}

/**
 * Handles an error in a migration step. Rethrows errors of the database, so that the step runs again at the
 * next start. Ignores other errors, for example if there is no account or the library refuses the data.
 */
export function ignoreUnlessDatabaseFails(
  error: unknown,
  logFailure?: (error: Error) => void,
): void {
  if ((error as { code?: string }).code?.startsWith('SQLITE_')) throw error;
  logFailure?.(error as Error);
}
