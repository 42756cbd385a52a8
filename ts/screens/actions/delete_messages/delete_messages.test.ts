/*
 * Runs `canDeleteEverywhere` on a table of outgoing messages in one private conversation, each
 * case with the attributes that matter and the expected answer.
 */
import { expect, test } from 'vitest';
import { loadKnownBlindedKeys } from '../../../messaging/communities/blinded_ids';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { MessageModel } from '../../../messaging/messages/message';
import { startConversations } from '../../../messaging/testing/start_conversations';
import type { MessageAttributes } from '../../../shared/message_records';
import { share } from '../../../util/testing/share';
import { canDeleteEverywhere } from './delete_messages';

const page = share(startConversations, 'end');

test('offers to delete a message for everyone unless it went through the inbox of a community', async () => {
  await loadKnownBlindedKeys();
  const conversation = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
  // The inbox case differs from the first in having a `serverId` and no `messageHash`. The waiting
  // and failed cases have neither, and deletion is still expected to be offered.
  const cases: Record<string, [Partial<MessageAttributes>, isOffered: boolean]> = {
    'sent to the account': [{ sent: true, messageHash: 'hash' }, true],
    'sent through the inbox': [{ sent: true, serverId: 7 }, false],
    waiting: [{}, true],
    failed: [{ sent: true, errors: 'Error' }, true],
  };
  for (const [name, [attributes, isOffered]] of Object.entries(cases)) {
    const place = { conversationId: conversation.id, source: page.accountId };
    const messages = [new MessageModel({ ...place, type: 'outgoing', ...attributes })];
    // We are no admin in any case, so a positive answer can't come from admin rights.
    const question = { conversation, messages, weAreAdmin: false, dataAttachmentIndex: null };
    // The name of the case is the message of the assertion, so a failure in the loop shows which
    // case it was.
    expect(canDeleteEverywhere(question), name).toBe(isOffered);
  }
});
