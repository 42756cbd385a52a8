/*
 * Tests the search that links a member's blinded id to the contact who owns it. `addContact`
 * computes this id from the contact's private key, whereas the search has only the account id and
 * the server's key, so a match shows that both ways agree. The maps of the search outlive a single
 * test, so each test adds contacts with numbers of its own.
 */
import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test, vi } from 'vitest';
import { Storage } from '../../data/storage';
import { makeTestAccount } from '../../data/testing/test_account';
import { toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { startConversations } from '../testing/start_conversations';
import { getKnownAccount, loadKnownBlindedKeys } from './blinded_ids';
import { lookForContacts, mergeKnownChats, waitForSearch } from './find_contacts';
import { TolvanBlinding } from './requests/blinding';
import { OpenGroupData } from './rooms';

const SERVER_KEY = new Uint8Array(32).fill(9);

const ROOM = {
  serverUrl: 'https://rooms.example',
  conversationId: 'https://rooms.example/lounge',
  roomId: 'lounge',
  serverPublicKey: toHex(SERVER_KEY),
};

share(startConversations, 'end');
beforeAll(async () => {
  await loadKnownBlindedKeys();
  // `lookForContacts` returns early unless the stored room has a public key.
  await OpenGroupData.saveV2OpenGroupRoom(ROOM);
});

async function addContact(number: number) {
  const { accountId, identityKey } = await makeTestAccount(number);
  const { publicKey: pubKeyBytes, privateKey: privKeyBytes } = identityKey.ed25519KeyPair;
  const keys = { pubKeyBytes, privKeyBytes };
  const contact = await ConvoHub.use().getOrCreateAndWait(accountId, 'private');
  // The search skips contacts that are not approved.
  await contact.setIsApproved(true);
  return { accountId, blindedId: TolvanBlinding.getBlindedPubKey(SERVER_KEY, keys, sodium) };
}

test("after a restart, merges a contact's chat with that of their blinded id before any new post arrives", async () => {
  const { accountId, blindedId } = await addContact(5);
  const member = await ConvoHub.use().getOrCreateAndWait(blindedId, 'private');
  // `mergeKnownChats` looks for an unknown owner through the community of origin, and passes over
  // a chat without one.
  await member.setOriginConversationID(ROOM.conversationId, false);
  member.setActiveAt(1);
  await mergeKnownChats();
  await waitForSearch();
  expect(getKnownAccount(blindedId)).toBe(accountId);
  expect([member.isActive(), ConvoHub.use().get(accountId)?.isActive()]).toEqual([false, true]);
});

test('if searching the members of a community for contacts fails, the next poll tries again', async () => {
  const contacts = [await addContact(2), await addContact(3), await addContact(4)];
  const poll = async () => {
    const members = contacts.map(({ blindedId }) => blindedId);
    lookForContacts(ROOM.conversationId, members);
    await waitForSearch();
    return members.map(getKnownAccount);
  };
  // Only the next `put` rejects; later calls reach the real storage.
  vi.spyOn(Storage, 'put').mockRejectedValueOnce(new Error('no space'));
  expect(await poll()).toContain(undefined);
  // The id that failed must not count as a stranger, or `lookForContacts` would filter it out here
  // and it would stay unknown.
  expect(await poll()).toEqual(contacts.map(({ accountId }) => accountId));
});
