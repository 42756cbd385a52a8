/**
 * Finds out which members of communities are our contacts, although they have blinded ids there. Then the
 * screens can show their names.
 */
import { getSodiumRenderer } from '../../identity';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { listen } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import type { LibSodiumWrappers } from '../../util/sodium_utils';
import type { ConversationModel } from '../conversations/conversation';
import { isBlindedChat, learnAccount } from '../conversations/merge_chats';
import { ConvoHub } from '../conversations/registry';
import { getKnownAccount } from './blinded_ids';
import { getPossibleBlindedIds, mergeChatsOf } from './blinded_matches';
import { OpenGroupData } from './rooms';

/**
 * Computing the blinded ids of one contact takes about 0.3 ms. After this time the search pauses, so that
 * thousands of contacts don't block the window.
 */
const STEP_MS = 5;
const PAUSE_MS = 50;

/** The contacts whose blinded ids were already computed, for each server's public key. */
const computed = new Map<string, Set<string>>();
/** For each blinded id that a contact of ours may have on these servers: the contact's account id. */
const accounts = new Map<string, string>();
const strangers = new Set<string>();
/** The blinded ids that the next search will identify, with the public keys of their servers. */
const members = new Map<string, string>();
let search: Promise<void> | undefined;
let isSearchNeeded = false;

/** Looks for our contacts among these members of a community, in the background. */
export function lookForContacts(conversationId: string, ids: string[]): void {
  const unknown = ids.filter(
    id => PubKey.isBlinded(id) && !strangers.has(id) && !getKnownAccount(id),
  );
  if (unknown.length === 0) return;
  const room = OpenGroupData.getV2OpenGroupRoom(conversationId);
  if (!room?.serverPublicKey) return;
  for (const id of unknown) members.set(id, room.serverPublicKey);
  startSearch();
}

/** Resolves when the current search has ended. */
export const waitForSearch = (): Promise<void> => search ?? Promise.resolve();

listen('conversationsAdded', lookForNewContacts);
listen('conversationsChanged', lookForNewContacts);

function lookForNewContacts(changed: ConversationModelProps[]): void {
  for (const { id, activeAt, conversationIdOrigin } of changed) {
    if (activeAt && conversationIdOrigin) lookForContacts(conversationIdOrigin, [id]);
  }
  const isNew = ({ id, isApproved, isPrivate, isMe }: ConversationModelProps) =>
    isApproved && isPrivate && !isMe && PubKey.is05Pubkey(id) && !isComputed(id);
  if (computed.size > 0 && changed.some(isNew)) startSearch();
}

/**
 * Finishes merges of chats that were interrupted when the application last ended, or that had not begun. Until
 * then, the user can't open these chats.
 */
export async function mergeKnownChats(): Promise<void> {
  for (const member of ConvoHub.use().getConversations().filter(isBlindedChat)) {
    const accountId = getKnownAccount(member.id);
    const origin = member.getConversationIdOrigin();
    if (accountId) await mergeChatsOf(accountId);
    else if (origin) lookForContacts(origin, [member.id]);
  }
}

const isComputed = (accountId: string) =>
  [...computed.values()].every(contacts => contacts.has(accountId));

function startSearch(): void {
  isSearchNeeded = true;
  search ??= searchUntilDone();
}

async function searchUntilDone(): Promise<void> {
  try {
    const sodium = await getSodiumRenderer();
    while (isSearchNeeded) {
      isSearchNeeded = false;
      for (const serverPublicKey of new Set(members.values())) {
        if (!computed.has(serverPublicKey)) computed.set(serverPublicKey, new Set());
      }
      const found = [...members];
      await computeIds(sodium);
      for (const [blindedId, serverPublicKey] of found) await identify(blindedId, serverPublicKey);
    }
  } catch (error) {
    log.warn('the search for contacts among members of communities failed', error);
  }
  search = undefined;
}

async function computeIds(sodium: LibSodiumWrappers): Promise<void> {
  let stepEnd = performance.now() + STEP_MS;
  for (const [serverPublicKey, contacts] of computed) {
    for (const { id: accountId } of ConvoHub.use().getConversations().filter(isContact)) {
      if (contacts.has(accountId)) continue;
      contacts.add(accountId);
      for (const blindedId of getPossibleBlindedIds(accountId, serverPublicKey, sodium)) {
        accounts.set(blindedId, accountId);
        // If we have seen this blinded id in a community before its owner became our contact, connect it with
        // the contact now.
        if (strangers.has(blindedId) || ConvoHub.use().get(blindedId)) {
          await identify(blindedId, serverPublicKey);
        }
      }
      if (performance.now() < stepEnd) continue;
      await sleepFor(PAUSE_MS);
      stepEnd = performance.now() + STEP_MS;
    }
  }
}

async function identify(blindedId: string, serverPublicKey: string): Promise<void> {
  members.delete(blindedId);
  const realVessaId = accounts.get(blindedId);
  if (realVessaId) await learnAccount({ blindedId, serverPublicKey, realVessaId });
  else strangers.add(blindedId);
}

const isContact = (convo: ConversationModel) =>
  convo.isPrivate() && convo.isApproved() && PubKey.is05Pubkey(convo.id) && !convo.isMe();
