/** Finds the accounts behind the blinded ids of community members. */
import { toEdwardsKey } from '../../../zuvodizu/crypto/xed25519';
import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import {
  combineKeys,
  generateBlindingFactor,
  type LibSodiumWrappers,
} from '../../util/sodium_utils';
import { fromHexToArray, toHex } from '../../util/string';
import type { ConversationModel } from '../conversations/conversation';
import { isBlindedChat, learnAccount } from '../conversations/merge_chats';
import { ConvoHub } from '../conversations/registry';
import {
  getCachedNakedKeyFromBlinded,
  getKnownAccount,
  getKnownBlindedIds,
  getKnownServerKeys,
} from './blinded_ids';
import { OpenGroupData } from './rooms';

const SIGN_BIT = 0x80;

/** Cached, because computing them takes about 0.3 ms, and each direct message needs those of its author. */
const possibleIds = new Map<string, string[]>();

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
  const place = `${accountId} ${serverPublicKey}`;
  const ids = possibleIds.get(place) ?? computePossibleIds(accountId, serverPublicKey, sodium);
  possibleIds.set(place, ids);
  return ids;
}

function computePossibleIds(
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

/**
 * Merges our chats with an account and with its blinded ids in communities. Call it when a direct message of the
 * account arrives. `provedAt` is the time of that message. Don't call it for people who have not written to us:
 * it would reveal who is behind a blinded id.
 */
export async function mergeChatsOf(accountId: string, provedAt?: number): Promise<void> {
  if (UserUtils.isUsFromCache(accountId)) return;
  const sodium = await getSodiumRenderer();
  const chats = findCachedBlindedMatchOrLookupOnAllServers(accountId, sodium);
  // Skip chats that the user has deleted, unless their account is still unknown.
  for (const { id } of chats.filter(chat => isBlindedChat(chat) || !getKnownAccount(chat.id))) {
    const serverPublicKey = findServerOfBlindedId(accountId, id, sodium);
    if (!serverPublicKey) continue;
    await learnAccount({ blindedId: id, serverPublicKey, realVessaId: accountId }, provedAt);
  }
}

/** Returns the chats that we have with an account under its blinded ids, on all known servers. */
export function findCachedBlindedMatchOrLookupOnAllServers(
  accountId: string,
  sodium: LibSodiumWrappers,
): ConversationModel[] {
  if (PubKey.isBlinded(accountId)) {
    throw new Error('findCachedBlindedMatchOrLookupOnAllServers needs an unblindedId');
  }
  const ids = getAllServerKeys().flatMap(key => getPossibleBlindedIds(accountId, key, sodium));
  return [...new Set([...ids, ...getKnownBlindedIds(accountId)])].flatMap(id => {
    const convo = ConvoHub.use().get(id);
    return convo?.isPrivate() && convo.isActive() ? convo : [];
  });
}

function findServerOfBlindedId(
  accountId: string,
  blindedId: string,
  sodium: LibSodiumWrappers,
): string | undefined {
  return getAllServerKeys().find(serverPublicKey =>
    tryMatchBlindWithStandardKey(accountId, blindedId, serverPublicKey, sodium),
  );
}

/** Returns the public keys of all servers whose communities we have joined, even if we have left them since. */
const getAllServerKeys = (): string[] => [
  ...new Set([...OpenGroupData.getAllOpengroupsServerPubkeys(), ...getKnownServerKeys()]),
];

function getPrivateConversations(): ConversationModel[] {
  return ConvoHub.use()
    .getConversations()
    .filter(convo => convo.isPrivate());
}
