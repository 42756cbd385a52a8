/** Finds the accounts behind the blinded ids of community members. */
import { toEdwardsKey } from '../../../zuvodizu/crypto/xed25519';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import {
  combineKeys,
  generateBlindingFactor,
  type LibSodiumWrappers,
} from '../../util/sodium_utils';
import { fromHexToArray, toHex } from '../../util/string';
import type { ConversationModel } from '../conversations/conversation';
import { learnAccount } from '../conversations/merge_chats';
import { ConvoHub } from '../conversations/registry';
import {
  getCachedNakedKeyFromBlinded,
  getCachedNakedKeyFromBlindedNoServerPubkey,
  getKnownServerKeys,
} from './blinded_ids';
import { OpenGroupData } from './rooms';

const SIGN_BIT = 0x80;

/** Returns true if the blinded id belongs to the account. `serverPublicKey` is in hex. */
export function tryMatchBlindWithStandardKey(
  accountId: string,
  blindedId: string,
  serverPublicKey: string,
  sodium: LibSodiumWrappers,
): boolean {
  if (!accountId.startsWith('05')) {
    throw new Error('standardKey must be a standard key (starting with 05)');
  }
  if (!PubKey.isBlinded(blindedId)) {
    throw new Error('blindedKey must be a blinded key (starting with 15 or 25)');
  }
  const [, key] = PubKey.cast(blindedId).key.split(/^[12]5/);
  return getPossibleBlindedIds(accountId, serverPublicKey, sodium).includes(`15${key}`);
}

/**
 * Returns the two possible blinded ids of an account on a server. The account id doesn't tell which of them
 * is the real one. Returns an empty list if the account id is invalid.
 */
export function getPossibleBlindedIds(
  accountId: string,
  serverPublicKey: string,
  sodium: LibSodiumWrappers,
): string[] {
  try {
    const key = toEdwardsKey(fromHexToArray(PubKey.cast(accountId).key.slice(2)));
    if (!key) return [];
    const blinded = combineKeys(generateBlindingFactor(serverPublicKey, sodium), key, sodium);
    const negated = blinded.with(31, blinded[31] ^ SIGN_BIT);
    return [blinded, negated].map(bytes => `15${toHex(bytes)}`);
  } catch (error) {
    log.warn('the blinded ids of an account cannot be computed', error);
    return [];
  }
}

/**
 * Returns the account behind a blinded id. Returns undefined if the account is neither known yet nor one of
 * our contacts. Returns an id that is not blinded unchanged.
 */
export async function findCachedBlindedMatchOrLookItUp(
  id: string,
  serverPublicKey: string,
  sodium: LibSodiumWrappers,
): Promise<string | undefined> {
  if (!PubKey.isBlinded(id)) return id;
  const known = getCachedNakedKeyFromBlinded(id, serverPublicKey);
  if (known) return known;
  const contact = getPrivateConversations().find(
    convo =>
      convo.isApproved() &&
      PubKey.is05Pubkey(convo.id) &&
      tryMatchBlindWithStandardKey(convo.id, id, serverPublicKey, sodium),
  );
  if (!contact) return undefined;
  await learnAccount({ blindedId: id, serverPublicKey, realVessaId: contact.id });
  return contact.id;
}

/** Returns the chats that we have with an account under its blinded ids, on all known servers. */
export function findCachedBlindedMatchOrLookupOnAllServers(
  accountId: string,
  sodium: LibSodiumWrappers,
): ConversationModel[] {
  if (PubKey.isBlinded(accountId)) {
    throw new Error('findCachedBlindedMatchOrLookupOnAllServers needs an unblindedId');
  }
  const isTheirs = (id: string) =>
    getCachedNakedKeyFromBlindedNoServerPubkey(id) === accountId ||
    findServerOfBlindedId(accountId, id, sodium) !== undefined;
  return getPrivateConversations().filter(
    convo => convo.isPrivateAndBlinded() && convo.isActive() && isTheirs(convo.id),
  );
}

/**
 * Returns the public key of the server on which the account has this blinded id. Also searches servers that
 * we have left.
 */
export function findServerOfBlindedId(
  accountId: string,
  blindedId: string,
  sodium: LibSodiumWrappers,
): string | undefined {
  const servers = new Set([
    ...OpenGroupData.getAllOpengroupsServerPubkeys(),
    ...getKnownServerKeys(),
  ]);
  return [...servers].find(serverPublicKey =>
    tryMatchBlindWithStandardKey(accountId, blindedId, serverPublicKey, sodium),
  );
}

function getPrivateConversations(): ConversationModel[] {
  return ConvoHub.use()
    .getConversations()
    .filter(convo => convo.isPrivate());
}
