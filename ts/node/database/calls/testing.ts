/** Creates records for the tests of the database. */
import type { StoredConversation, StoredMessage } from '../../../shared/sql_operations';
import { createOrUpdateItem } from './items';

export const OUR_ID = `05${'a1'.repeat(32)}`;
export const FRIEND = `05${'b2'.repeat(32)}`;
export const GROUP = `03${'c3'.repeat(32)}`;
export const COMMUNITY = 'https://community.example/lounge';

/**
 * Shared by all tests that use the same instance of this module, so generated ids don't repeat
 * there.
 */
let count = 0;

/**
 * Given members win over the defaults, even if they are undefined. No times are set, so tests that
 * depend on order have to pass them.
 */
export function makeMessage(members: Partial<StoredMessage> = {}): StoredMessage {
  count += 1;
  const id = `message-${count}`;
  return { id, conversationId: FRIEND, source: FRIEND, type: 'incoming', unread: 0, ...members };
}

/**
 * The id is fixed, so a second conversation needs its own.
 */
export function makeConversation(members: Partial<StoredConversation> = {}): StoredConversation {
  return { id: FRIEND, type: 'private', active_at: 1, ...members };
}

/** Stores our keys as the page does. */
export function saveOurKeys(): void {
  // The setting holds the key in base64, while `getIdentityKeys` returns it as hex.
  const pubKey = Buffer.from(OUR_ID, 'hex').toString('base64');
  const ed25519KeyPair = { privateKey: new Uint8Array(64).fill(7) };
  createOrUpdateItem({ id: 'identityKey', value: { pubKey, ed25519KeyPair } });
}

export function getIds(records: Array<{ id: string }>): string[] {
  return records.map(({ id }) => id);
}
