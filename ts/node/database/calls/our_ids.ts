/**
 * Finds the id that we have in a conversation. In a community it may be a blinded id instead of our account
 * id.
 */
import type { Database } from 'better-sqlite3';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import { log } from '../../../util/logger';
import { assertGlobalInstance } from '../sql_instance';
import { getV2OpenGroupRoom } from './community_rooms';
import { getIdentityKeys, getItemById } from './items';

const KNOWN_BLINDED_KEYS_ITEM = 'KNOWN_BLINDED_KEYS_ITEM';

interface KnownBlindedKey {
  blindedId?: unknown;
  serverPublicKey: string;
  realVessaId: string;
}

/**
 * Returns our blinded id if the conversation is a community with blinded ids, otherwise our account id.
 * Returns undefined without an account.
 */
export function getUsBlindedInThatServerIfNeeded(conversationId: string): string | undefined {
  const db = assertGlobalInstance();
  const accountId = getIdentityKeys(db)?.publicKeyHex;
  if (!accountId) return undefined;
  const room = getV2OpenGroupRoom(conversationId, db);
  if (!room?.serverPublicKey || !roomHasBlindEnabled(room)) return accountId;
  return findOurBlindedId(db, accountId, room.serverPublicKey) ?? accountId;
}

function findOurBlindedId(
  db: Database,
  accountId: string,
  serverPublicKey: string,
): string | undefined {
  try {
    const stored = getItemById(KNOWN_BLINDED_KEYS_ITEM, db)?.value;
    if (typeof stored !== 'string') throw new Error('no known blinded keys are stored');
    const known: unknown = JSON.parse(stored);
    if (!Array.isArray(known)) throw new Error('the known blinded keys are not a list');
    const ours = (known as KnownBlindedKey[]).find(
      key => key.serverPublicKey === serverPublicKey && key.realVessaId === accountId,
    );
    return typeof ours?.blindedId === 'string' ? ours.blindedId : undefined;
  } catch (error) {
    log.error(`getUsBlindedInThatServerIfNeeded failed with ${(error as Error).message}`);
    return undefined;
  }
}
