import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ContactsConfigWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { ConvoHub } from '../conversations/registry';
import { type StartedConversations, startConversations } from '../testing/start_conversations';
import { applyWhatWasMerged, ConfigMessageHandler } from './merge';

let page: StartedConversations;

beforeAll(async () => {
  page = await startConversations();
});
afterAll(() => page.end());

test('what was merged reaches the chats, at the next start if need be', async () => {
  const friend = await page.makeId(2);
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  phone.set({ id: friend, name: 'Bisi', approved: true, profileUpdatedSeconds: 1 });
  const [data] = phone.push().data;
  const item = { hash: 'hash', namespace: 3, storedAt: Date.now(), expiration: Date.now() + 1e6 };

  const createConversation = vi.spyOn(ConvoHub.use(), 'createMissing');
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
  createConversation.mockClear();
  await applyWhatWasMerged();
  expect(createConversation).not.toHaveBeenCalled();
});
