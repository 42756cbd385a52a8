import { afterAll, beforeAll, expect, test } from 'vitest';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { type StartedConversations, startConversations } from '../testing/start_conversations';
import { ConvoHub } from './registry';

let page: StartedConversations;

beforeAll(async () => {
  page = await startConversations();
});
afterAll(() => page.end());

test('a conversation comes back from the database as it was committed', async () => {
  const id = await page.makeId(2);
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  convo.setActiveAt(1_700_000_000_000);
  await convo.setNickname(' Ben ');
  await convo.setIsApproved(true);
  await convo.togglePinned();
  expect(await ContactsWrapperActions.get(id)).toMatchObject({ approved: true, nickname: 'Ben' });

  await page.reload();
  const again = ConvoHub.use().getOrThrow(id);
  expect(again).not.toBe(convo);
  expect(again.getConversationModelProps()).toEqual({
    id,
    type: 'private',
    activeAt: 1_700_000_000_000,
    priority: 1,
    isPrivate: true,
    isApproved: true,
    nickname: 'Ben',
    expirationMode: 'off',
  });
});
