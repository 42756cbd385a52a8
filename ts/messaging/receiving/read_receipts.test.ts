/*
 * Passes read receipts to `handleReceiptMessage` and checks which stored messages get a reader.
 * Three messages share one timestamp, so that just their chat and direction tell them apart. The
 * same receipt is then received under changing conditions: before the reader is accepted, with
 * receipts switched off, and twice with both conditions met.
 */
import { expect, test } from 'vitest';
import { PellamService } from '../../../protos';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { startConversations } from '../testing/start_conversations';
import { handleReceiptMessage } from './content/receipts_and_typing';
import type { BaseDecodedEnvelope } from './envelopes';
import { waitForReceiving } from './receiving_work';

const { READ } = PellamService.ReceiptMessage.Type;

const page = share(startConversations, 'end');

test('a read receipt marks our messages to the reader as read, unless read receipts are switched off or the reader is a stranger', async () => {
  const timestamp = Date.now();
  const [ben, eve] = [await page.makeId(2), await page.makeId(3)];
  const save = async (conversationId: string, type: 'incoming' | 'outgoing') => {
    await ConvoHub.use().getOrCreateAndWait(conversationId, 'private');
    const message = new MessageModel({ conversationId, type, sent_at: timestamp });
    await message.commit();
    return message.id;
  };
  const ids = [
    await save(eve, 'outgoing'),
    await save(ben, 'incoming'),
    await save(ben, 'outgoing'),
  ];
  const receive = async (isEnabled: boolean) => {
    await Storage.put(SettingsKey.settingsReadReceipt, isEnabled);
    const receipt = { type: READ, timestamp: [timestamp] } as PellamService.ReceiptMessage;
    const envelope = { source: ben, sentAtMs: timestamp } as BaseDecodedEnvelope;
    // This call is not awaited, so its work has to be waited for before the messages are read
    // again.
    handleReceiptMessage(envelope, receipt);
    await waitForReceiving();
    const readers = ids.map(async id => (await StoredMessages.getMessageById(id))?.get('read_by'));
    return Promise.all(readers);
  };
  // Read receipts are switched on here, but Ben is not accepted yet.
  expect(await receive(true)).toEqual([undefined, undefined, undefined]);
  await ConvoHub.use().getOrThrow(ben).setIsApproved(true);
  expect(await receive(false)).toEqual([undefined, undefined, undefined]);
  // The second round repeats the receipt: a message that already has a reader is skipped, so Ben
  // stays listed once.
  for (let times = 0; times < 2; times++) {
    expect(await receive(true)).toEqual([undefined, undefined, [ben]]);
  }
});
