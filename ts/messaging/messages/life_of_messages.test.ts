import { beforeAll, expect, test } from 'vitest';
import { attachmentFolder } from '../../data/attachment_folder';
import { Data } from '../../data/data';
import { NetworkTime } from '../../network/storage/network_time';
import type { MessageAttributes } from '../../shared/message_records';
import { share } from '../../util/testing/share';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { destroyMessagesAndUpdateRedux } from '../disappearing/destroy_messages';
import { startConversations } from '../testing/start_conversations';
import { deleteOrMarkAsDeletedMessages } from './delete/delete_or_mark';
import { markAsDeleted } from './delete/mark_as_deleted';
import { markMessageReadNoCommit } from './mark_read';
import { MessageModel } from './message';
import { StoredMessages } from './stored_messages';

const PICTURE = 'ab/picture';
const PREVIEW = 'cd/preview';

const page = share(startConversations, 'end');
let friend: string;

beforeAll(async () => {
  friend = await page.makeId(2);
  await ConvoHub.use().getOrCreateAndWait(friend, 'private');
  await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
});

async function receive(fields: Partial<MessageAttributes> = {}): Promise<MessageModel> {
  const message = new MessageModel({
    conversationId: friend,
    source: friend,
    type: 'incoming',
    sent_at: 7,
    unread: 1,
    messageHash: 'hash',
    ...fields,
  });
  await message.commit();
  return message;
}

const read = async (id: string) => (await StoredMessages.getMessageById(id))?.attributes;

test('markAsDeleted removes the content and files of a message, but keeps its place', async () => {
  const message = await receive({ body: 'secret' });
  const stale = (await StoredMessages.getMessageById(message.id)) as MessageModel;
  for (const path of [PICTURE, PREVIEW]) await attachmentFolder.writeFile(path, new Uint8Array(5));
  message.setAttachments([{ path: PICTURE }]);
  message.setPreview([{ url: 'https://example.org', image: { path: PREVIEW } }]);
  await message.commit(false);

  await markAsDeleted([stale], 'markDeletedThisDevice', { shouldMarkAsRead: false });
  expect(await read(message.id)).toMatchObject({ isDeleted: 2, body: '', unread: 1 });
  expect(await read(message.id)).toHaveProperty('messageHash', 'hash');
  expect(await read(message.id)).not.toHaveProperty('attachments');
  expect(await read(message.id)).not.toHaveProperty('preview');
  const files = await Promise.all([PICTURE, PREVIEW].map(path => attachmentFolder.hasFile(path)));
  expect(files).toEqual([false, false]);

  await markAsDeleted([message], 'markDeletedGlobally', { shouldMarkAsRead: true });
  await markAsDeleted([message], 'markDeletedThisDevice', { shouldMarkAsRead: true });
  expect(await read(message.id)).toMatchObject({ isDeleted: 1, unread: 0 });
  expect(await read(message.id)).not.toHaveProperty('messageHash');
});

test('marking a message as read starts its timer only if it was unread and is set to disappear after reading', async () => {
  const waiting = { expirationType: 'deleteAfterRead', expireTimer: 60 } as const;
  const readAt = NetworkTime.now() - 5000;
  const cases: Array<[Partial<MessageAttributes>, boolean]> = [
    [waiting, true],
    [{ ...waiting, unread: 0 }, false],
    [{ ...waiting, expirationType: 'deleteAfterSend' }, false],
    [{ ...waiting, expireTimer: 0 }, false],
    [{ ...waiting, conversationId: page.accountId }, false],
    [{ ...waiting, expirationStartTimestamp: 1, expires_at: 2 }, false],
  ];
  for (const [fields, isStarted] of cases) {
    const message = await receive(fields);
    expect(markMessageReadNoCommit(message, readAt), JSON.stringify(fields)).toBe(isStarted);
    expect(message.isUnread()).toBe(false);
    if (isStarted) expect(message.getExpirationStartTimestamp()).toBe(readAt);
  }
});

test.each<[Partial<MessageAttributes>, string, boolean]>([
  [{ body: 'text' }, 'regular-message', false],
  [{ body: 'x', groupInvitation: { url: 'u', name: 'n' } }, 'community-invitation', false],
  [{ messageRequestResponse: {} }, 'message-request-response', true],
  [{ group_update: {} }, 'regular-message', false],
  [{ unsupportedMessage: true }, 'unsupported-message', false],
  [{ callNotificationType: 'missed-call' }, 'call-notification', true],
  [
    { dataExtractionNotification: { type: 1 }, callNotificationType: 'missed-call' },
    'data-extraction-notification',
    true,
  ],
])('a message with %j has the type %s', async (fields, messageType, isControlMessage) => {
  const props = (await receive(fields)).getMessageModelProps();
  expect(props).toMatchObject({ messageType, isControlMessage });
});

test('removes a deleted or expired message from the preview of its chat at once, even if the chat is hidden', async () => {
  const remove = (messages: MessageModel[], deletionType: 'complete' | 'markDeletedGlobally') =>
    deleteOrMarkAsDeletedMessages({
      conversation: messages[0].getConversation()!,
      messages,
      deletionType,
      actionContextIsUI: true,
    });
  const ways: Array<(message: MessageModel) => Promise<unknown>> = [
    message => remove([message], 'complete'),
    message => remove([message], 'markDeletedGlobally'),
    ({ id }) => destroyMessagesAndUpdateRedux([{ conversationKey: ourId, messageId: id }]),
  ];
  const ourId = page.accountId;
  const noteToSelf = ConvoHub.use().getOrThrow(ourId);
  const readPreview = async () => (await Data.getConversationById(ourId))?.lastMessage;
  for (const deleteMessage of ways) {
    noteToSelf.setActiveAt(1);
    await noteToSelf.unhideIfNeeded();
    const message = await addSingleOutgoingMessage(noteToSelf, { body: 'secret', sent_at: 8 });
    await expect.poll(readPreview).toBe('secret');
    await noteToSelf.setHidden();
    await deleteMessage(message);
    expect(await readPreview()).toBeFalsy();
  }
});
