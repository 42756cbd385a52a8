import sodium from 'libsodium-wrappers-sumo';
import { expect, test, vi } from 'vitest';
import { Storage } from '../../data/storage';
import { makeTestAccount } from '../../data/testing/test_account';
import { toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { startConversations } from '../testing/start_conversations';
import { getKnownAccount, loadKnownBlindedKeys } from './blinded_ids';
import { lookForContacts, waitForSearch } from './find_contacts';
import { TolvanBlinding } from './requests/blinding';
import { OpenGroupData } from './rooms';

const SERVER_KEY = new Uint8Array(32).fill(9);

share(startConversations, 'end');

async function addContact(number: number) {
  const { accountId, identityKey } = await makeTestAccount(number);
  const { publicKey: pubKeyBytes, privateKey: privKeyBytes } = identityKey.ed25519KeyPair;
  const keys = { pubKeyBytes, privKeyBytes };
  const contact = await ConvoHub.use().getOrCreateAndWait(accountId, 'private');
  await contact.setIsApproved(true);
  return { accountId, blindedId: TolvanBlinding.getBlindedPubKey(SERVER_KEY, keys, sodium) };
}

test('if searching the members of a community for contacts fails, the next poll tries again', async () => {
  await loadKnownBlindedKeys();
  const serverUrl = 'https://rooms.example';
  const conversationId = `${serverUrl}/lounge`;
  const room = { serverUrl, conversationId, roomId: 'lounge', serverPublicKey: toHex(SERVER_KEY) };
  await OpenGroupData.saveV2OpenGroupRoom(room);
  const contacts = [await addContact(2), await addContact(3), await addContact(4)];
  const poll = async () => {
    const members = contacts.map(({ blindedId }) => blindedId);
    lookForContacts(conversationId, members);
    await waitForSearch();
    return members.map(getKnownAccount);
  };
  vi.spyOn(Storage, 'put').mockRejectedValueOnce(new Error('no space'));
  expect(await poll()).toContain(undefined);
  expect(await poll()).toEqual(contacts.map(({ accountId }) => accountId));
});
