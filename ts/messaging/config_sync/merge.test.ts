/*
 * Tests that applyWhatWasMerged repairs, at the next start, what an earlier session left
 * incomplete. One test loses a conversation that the configuration still lists; the other
 * interrupts the handling of merged changes twice, first for a new contact and then for a
 * deletion. Each interruption is an error thrown by a mocked function, followed by page.reload as
 * the restart.
 */
import { expect, test, vi } from 'vitest';
import { ContactsConfigWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { channels } from '../../data/channels';
import { DURATION } from '../../util/constants';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { share } from '../../util/testing/share';
import { addSingleIncomingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { StoredMessages } from '../messages/stored_messages';
import { startConversations } from '../testing/start_conversations';
import { applyWhatWasMerged, ConfigMessageHandler } from './merge';
import { VessaUtilContact } from './mirrors/contacts';

const page = share(startConversations, 'end');

test('creates a chat again at the start if it was lost with a damaged part of the database', async () => {
  const friend = await page.makeId(3);
  const convo = await ConvoHub.use().getOrCreateAndWait(friend, 'private');
  convo.setActiveAt(Date.now());
  await convo.setIsApproved(true);
  await convo.setNickname('Chidi');
  await channels.saveMessage({ id: 'kept', conversationId: friend, source: friend, unread: 0 });
  // The configuration still lists the friend. This difference is what findTypesWithLostChats looks
  // for after the reload.
  await channels.removeConversation(friend);
  await page.reload();
  expect(ConvoHub.use().get(friend)).toBeUndefined();
  await applyWhatWasMerged();
  const restored = ConvoHub.use().get(friend);
  expect([restored?.getNickname(), restored?.isApproved()]).toEqual(['Chidi', true]);
  expect((await StoredMessages.getMessagesByConversation(friend)).messages).toHaveLength(1);
});

test('if the application ended while it was applying changes from another device, applies them at the next start', async () => {
  const friend = await page.makeId(2);
  const phone = new ContactsConfigWrapperNode(page.secretKey, null, {
    // The clock of the phone is fast.
    now: () => Date.now() + DURATION.DAYS,
  });
  phone.set({ id: friend, name: 'Bisi', approved: true, profileUpdatedSeconds: 1 });
  const [data] = phone.push().data;
  const item = { hash: 'hash', namespace: 3, storedAt: Date.now(), expiration: Date.now() + 1e6 };

  const createConversation = vi.spyOn(ConvoHub.use(), 'createMissing');
  // The handler logs this error and still resolves, but ContactsConfig stays in the stored list of
  // unapplied types. Only one call fails, so the attempt after the reload reaches the real
  // function.
  createConversation.mockImplementationOnce(() => {
    throw new Error('the application ends');
  });
  await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu([
    { ...item, data: fromUInt8ArrayToBase64(data) },
  ]);
  expect(ConvoHub.use().get(friend)).toBeUndefined();
  await page.reload();
  await applyWhatWasMerged();
  expect(ConvoHub.use().get(friend)?.getRealVessaUsername()).toBe('Bisi');
  // Forget the earlier calls, so that the check below covers only the second run. By then no type
  // is unapplied and no chat is lost, so there is nothing to do.
  createConversation.mockClear();
  await applyWhatWasMerged();
  expect(createConversation).not.toHaveBeenCalled();

  // The phone deletes the contact, then adds it again.
  const convo = ConvoHub.use().getOrThrow(friend);
  const write = (sent_at: number, body: string) =>
    addSingleIncomingMessage(convo, { source: friend, sent_at, body });
  await write(1, 'deleted');
  // This message is dated one hour ahead, but the phone's clock is 24 hours ahead. It must
  // survive, so the deletion must not be applied with the phone's own time.
  const kept = await write(Date.now() + DURATION.HOURS, 'written after the deletion');
  const contact = phone.get(friend)!;
  // After the merge the contact is present again, so only its deletion time reveals that older
  // messages have to go.
  phone.erase(friend);
  phone.set(contact);
  // The failure comes after the merge but before the stored list of followed deletions is removed.
  // The next start compares with that list and so still recognises the deletion as new.
  vi.spyOn(VessaUtilContact, 'fillCache').mockRejectedValueOnce(new Error('the application ends'));
  await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu([
    { ...item, hash: 'second', data: fromUInt8ArrayToBase64(phone.push().data[0]) },
  ]);
  await page.reload();
  await applyWhatWasMerged();
  const { messages } = await StoredMessages.getMessagesByConversation(friend);
  expect(messages.map(({ id }) => id)).toEqual([kept.id]);
});
