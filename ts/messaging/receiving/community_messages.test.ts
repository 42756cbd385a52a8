/*
 * Feeds made-up community posts through handleOpenGroupMessage and checks what ends up in the
 * message store. Each post gets its own server id, and its sent time is derived from that id, so
 * the expectations can refer to posts by number. The handler only queues a post, so the test waits
 * for the receiving work to finish before it reads the store. Profiles and quotes are checked as
 * well, because both depend on the links between blinded ids and accounts that are cached during
 * setup.
 */
import { beforeAll, expect, test } from 'vitest';
import { PellamService } from '../../../protos';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { uuidV4 } from '../../util/uuid';
import { addCachedBlindedKey, loadKnownBlindedKeys } from '../communities/blinded_ids';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { StoredMessages } from '../messages/stored_messages';
import { startConversations } from '../testing/start_conversations';
import { handleOpenGroupMessage } from './community_messages';
import { TolvanDecodedEnvelope } from './envelopes';
import { waitForReceiving } from './receiving_work';

const ROOM = { serverUrl: 'http://community.example.org', roomId: 'garden' };
/**
 * Has to equal the id that the handler builds from `ROOM`. Otherwise it finds no conversation and
 * drops every post.
 */
const CONVO_ID = `${ROOM.serverUrl}/${ROOM.roomId}`;
const BLINDED = `15${'a'.repeat(64)}`;
const OURS = `15${'c'.repeat(64)}`;
const POSTED_AT = 1_800_000_000_000;

const page = share(startConversations, 'end');
let alice: string;

beforeAll(async () => {
  await loadKnownBlindedKeys();
  alice = await page.makeId(2);
  const serverPublicKey = 'b'.repeat(64);
  await addCachedBlindedKey({ blindedId: BLINDED, serverPublicKey, realVessaId: alice });
  await addCachedBlindedKey({ blindedId: OURS, serverPublicKey, realVessaId: page.accountId });
  // The handler looks the room up without creating it, so the conversation must exist before the
  // first post.
  await ConvoHub.use().getOrCreateAndWait(CONVO_ID, 'group');
});

/**
 * Passes one post to the handler as if a poll had returned it. The sent time is `POSTED_AT +
 * serverId`, so post 2 was sent at `POSTED_AT + 2`.
 */
async function receive(
  serverId: number,
  author: string,
  content: PellamService.Content.$Properties,
): Promise<void> {
  await handleOpenGroupMessage({
    decodedContent: new PellamService.Content(content),
    decodedEnvelope: new TolvanDecodedEnvelope({
      id: uuidV4(),
      serverId,
      source: author,
      senderIdentity: author,
      contentDecrypted: new Uint8Array(),
      receivedAtMs: POSTED_AT,
      sentAtMs: POSTED_AT + serverId,
      messageHash: '',
      messageExpirationFromRetrieve: null,
    }),
    roomInfos: ROOM,
  });
}

const write = (body: string, members: PellamService.DataMessage.$Properties = {}) => ({
  dataMessage: new PellamService.DataMessage({ body, ...members }),
});

test('stores each post once, including our own, and drops posts without visible content', async () => {
  const convo = ConvoHub.use().getOrThrow(CONVO_ID);
  // Our own post: a poll returns it before the server's confirmation arrives.
  const answer = { serverId: 1, sent_at: POSTED_AT + 1, serverTimestamp: POSTED_AT + 1 };
  // Deliberately not awaited: the polled copy of post 1 comes in while this job may still be
  // running, and both must end up as one message.
  void convo.queueJob(() => addSingleOutgoingMessage(convo, { body: 'mine', ...answer }));
  await receive(1, page.accountId, write('mine'));
  await receive(2, page.accountId, write('mine, from my phone'));
  const profile = new PellamService.VornProfile({ displayName: 'Alice' });
  await receive(3, BLINDED, write('hers', { profile, blocksCommunityMessageRequests: true }));
  const sixHours = 6 * DURATION.HOURS;
  // Post 4 was signed exactly six hours before its sent time, which is still accepted. Post 5 has
  // the same signature time but was sent 1 ms later, so it is just over the limit and gets
  // dropped.
  await receive(4, alice, { ...write('early'), sigTimestamp: POSTED_AT + 4 - sixHours });
  await receive(5, alice, { ...write('too early'), sigTimestamp: POSTED_AT + 4 - sixHours });
  await receive(6, alice, write('', { profile }));
  const url = 'https://example.org/';
  // Both invitations below share this room address, so they differ only in what precedes it.
  const ROOM_URL = `example.org/garden?public_key=${'0'.repeat(64)}`;
  // None of these may be stored. They become posts 7 to 11, and those ids must be absent from the
  // result.
  const unseen: PellamService.DataMessage.$Properties[] = [
    { communityInvitation: { url: `data:text/html,https://${ROOM_URL}`, name: 'Garden' } },
    { communityInvitation: { url: `https://user:secret@${ROOM_URL}`, name: 'Garden' } },
    { preview: [{ url, title: 'a link that the text lacks' }] },
    { reaction: { id: 1, author: alice, emoji: '👍' } },
    { flags: PellamService.DataMessage.Flags.EXPIRATION_TIMER_UPDATE },
  ];
  for (const [index, content] of unseen.entries()) {
    await receive(7 + index, alice, { dataMessage: new PellamService.DataMessage(content) });
  }
  // Without this wait, the reply below could be handled before post 2, which it quotes, is stored.
  await waitForReceiving();

  // Others know us by our blinded id, but the post from our phone is stored with our account id.
  const quoted: unknown[] = [];
  const end = listen('quotedMessageLoaded', props => quoted.push(props.propsForMessage.text));
  // A quote names its target by sent time and author, not by server id: `POSTED_AT + 2` is post 2.
  await receive(20, alice, write('a reply', { quote: { id: POSTED_AT + 2, author: OURS } }));
  await waitForReceiving();
  end();
  expect(quoted).toEqual(['mine, from my phone']);

  const { messages } = await StoredMessages.getMessagesByConversation(CONVO_ID);
  const posts = messages.map(message => [
    message.get('serverId'),
    message.get('source'),
    message.get('body'),
    message.isUnread(),
  ]);
  // `sort()` without a comparator compares the rows as strings, so "20,…" comes before "3,…". Our
  // own posts count as read, and post 3 keeps the blinded id as its source.
  expect(posts.sort()).toEqual([
    [1, page.accountId, 'mine', false],
    [2, page.accountId, 'mine, from my phone', false],
    [20, alice, 'a reply', true],
    [3, BLINDED, 'hers', true],
    [4, alice, 'early', true],
  ]);
  // Post 3 supplied this name under the blinded id, and it must reach the account behind that id.
  expect(ConvoHub.use().get(alice)?.getRealVessaUsername()).toBe('Alice');
  const blinded = ConvoHub.use().get(BLINDED);
  // The choice about message requests is expected on the blinded conversation instead, dated with
  // the sent time of post 3.
  expect(blinded?.get('blocksTolvanMsgReqsTimestamp')).toBe(POSTED_AT + 3);
});
