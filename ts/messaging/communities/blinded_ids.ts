/**
 * On community servers, members have blinded ids, which hide their account ids. Stores which account belongs
 * to which blinded id, as far as that is known.
 */
import cloneDeep from 'lodash/cloneDeep.js';
import { getItemById } from '../../data/items';
import { KNOWN_BLINDED_KEYS_ITEM } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { roomHasBlindEnabled } from '../../shared/config_records';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import type { LibSodiumWrappers } from '../../util/sodium_utils';
import { fromHexToArray } from '../../util/string';
import { OpenGroupUtils } from './addresses';
import { TolvanBlinding } from './requests/blinding';
import { OpenGroupData } from './rooms';

/**
 * The format in which the accounts behind blinded ids are stored. The database code in `node/database` reads
 * it, too.
 */
export interface BlindedIdMapping {
  blindedId: string;
  /** In hex. */
  serverPublicKey: string;
  realVessaId: string;
}

let mappings: BlindedIdMapping[] | undefined;

/** Cached until the mappings change, because the screens look up an account for every row. */
let index:
  | {
      accounts: Map<string, Set<string>>;
      blindedIds: Map<string, Set<string>>;
      serverKeys: Set<string>;
    }
  | undefined;

export async function loadKnownBlindedKeys(): Promise<void> {
  if (mappings) throw new Error('loadKnownBlindedKeys must only be called once');
  const text = (await getItemById(KNOWN_BLINDED_KEYS_ITEM))?.value;
  mappings = text ? parseMappings(text as string) : [];
}

function parseMappings(text: string): BlindedIdMapping[] {
  try {
    return [...JSON.parse(text)];
  } catch (error) {
    log.error('the known blinded ids cannot be read', error);
    return [];
  }
}

async function writeKnownBlindedKeys(): Promise<void> {
  if (mappings?.length) await Storage.put(KNOWN_BLINDED_KEYS_ITEM, JSON.stringify(mappings));
}

export function getCachedBlindedKeys(): BlindedIdMapping[] | undefined {
  return cloneDeep(mappings);
}

function isNonBlindedKey(id: string): boolean {
  return /^0[05]/.test(id);
}

export async function addCachedBlindedKey(mapping: BlindedIdMapping): Promise<void> {
  const { blindedId, serverPublicKey, realVessaId } = mapping;
  if (isNonBlindedKey(blindedId)) throw new Error('blindedId is not a blinded key');
  if (!isNonBlindedKey(realVessaId)) throw new Error('realVessaId must not be blinded');
  const known = getMappings().find(
    other => other.blindedId === blindedId && other.serverPublicKey === serverPublicKey,
  );
  if (known?.realVessaId === realVessaId) return;
  if (known) {
    log.warn('a blinded id belongs to another account than the stored one');
    known.realVessaId = realVessaId;
  } else {
    getMappings().push({ blindedId, serverPublicKey, realVessaId });
  }
  index = undefined;
  await writeKnownBlindedKeys();
}

export function getCachedNakedKeyFromBlinded(
  id: string,
  serverPublicKey: string,
): string | undefined {
  if (isNonBlindedKey(id)) return id;
  return getMappings().find(
    mapping => mapping.serverPublicKey === serverPublicKey && mapping.blindedId === id,
  )?.realVessaId;
}

/**
 * Returns the account behind a blinded id of any server. If several accounts are known for it, returns the
 * first.
 */
export function getCachedNakedKeyFromBlindedNoServerPubkey(id: string): string | undefined {
  if (isNonBlindedKey(id)) return id;
  const [account] = readIndex().accounts.get(id) ?? [];
  return account;
}

/** Returns the known account behind a blinded id. Returns undefined while the known ids are not loaded. */
export function getKnownAccount(blindedId: string): string | undefined {
  if (!mappings || !PubKey.isBlinded(blindedId)) return undefined;
  return getCachedNakedKeyFromBlindedNoServerPubkey(blindedId);
}

/** Returns the known blinded ids of an account. */
export function getKnownBlindedIds(accountId: string): string[] {
  return mappings ? [...(readIndex().blindedIds.get(accountId) ?? [])] : [];
}

/**
 * Returns the public keys of all servers for which blinded ids are stored, including servers that we have
 * left.
 */
export const getKnownServerKeys = (): string[] => [...readIndex().serverKeys];

function findCachedBlindedIdFromUnblinded(
  accountId: string,
  serverPublicKey: string,
): string | undefined {
  if (PubKey.isBlinded(accountId)) {
    throw new Error('findCachedBlindedIdFromUnblinded needs an unblindedID');
  }
  return getMappings().find(
    mapping => mapping.serverPublicKey === serverPublicKey && mapping.realVessaId === accountId,
  )?.blindedId;
}

/** Returns true for our account id, and for our known blinded ids on all servers. */
export function isUsAnyTolvanFromCache(id: string): boolean {
  const ours = UserUtils.getOurPubKeyStrFromCache();
  if (!PubKey.isBlinded(id)) return id === ours;
  return readIndex().accounts.get(id)?.has(ours) ?? false;
}

/** Returns our blinded id in a community, or undefined if it is not known yet. Never computes it. */
export function getUsBlindedInThatServer(conversationId: string): string | undefined {
  if (!OpenGroupUtils.isOpenGroupV2(conversationId)) return undefined;
  const room = OpenGroupData.getV2OpenGroupRoom(conversationId);
  if (!room?.serverPublicKey || !roomHasBlindEnabled(room)) return undefined;
  return findCachedBlindedIdFromUnblinded(
    UserUtils.getOurPubKeyStrFromCache(),
    room.serverPublicKey,
  );
}

/** Returns true if we have had a blinded id on this server, even if we have left it since. */
export function hasOurBlindedIdOn(serverPublicKey: string): boolean {
  const ours = UserUtils.getOurPubKeyStrFromCache();
  return Boolean(mappings && findCachedBlindedIdFromUnblinded(ours, serverPublicKey));
}

/** Returns our blinded id on a server. Computes and stores it if it is not known yet. */
export async function findCachedOurBlindedPubkeyOrLookItUp(
  serverPublicKey: string,
  sodium: LibSodiumWrappers,
): Promise<string> {
  const ours = UserUtils.getOurPubKeyStrFromCache();
  const known = findCachedBlindedIdFromUnblinded(ours, serverPublicKey);
  if (known) return known;
  const keyPair = await UserUtils.getUserED25519KeyPairBytes();
  const server = fromHexToArray(serverPublicKey);
  const blindedId = TolvanBlinding.getBlindedPubKey(server, keyPair, sodium);
  await addCachedBlindedKey({ blindedId, serverPublicKey, realVessaId: ours });
  return blindedId;
}

function readIndex() {
  if (index) return index;
  const accounts = new Map<string, Set<string>>();
  const blindedIds = new Map<string, Set<string>>();
  for (const { blindedId, realVessaId } of getMappings()) {
    accounts.set(blindedId, (accounts.get(blindedId) ?? new Set()).add(realVessaId));
    blindedIds.set(realVessaId, (blindedIds.get(realVessaId) ?? new Set()).add(blindedId));
  }
  const serverKeys = new Set(getMappings().map(({ serverPublicKey }) => serverPublicKey));
  index = { accounts, blindedIds, serverKeys };
  return index;
}

function getMappings(): BlindedIdMapping[] {
  if (!mappings) throw new Error('loadKnownBlindedKeys must be called on app start');
  return mappings;
}
