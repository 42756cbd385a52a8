/** Valid and invalid responses of a community server to a poll. */

import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../../../protos';
import { MultiEncryptWrapperNode } from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../../../data/data';
import { fillDatabase } from '../../../../data/testing/fill_database';
import { makeTestAccount } from '../../../../data/testing/test_account';
import type { StartRecord } from '../../../../shared/contract';
import type { Deployment } from '../../../../shared/deployment';
import { getStartRecord, setStartRecord } from '../../../../shared/start_record';
import { toHex } from '../../../../util/string';
import { share } from '../../../../util/testing/share';
import { MultiEncryptWrapperActions } from '../../../../webworker/wrappers/static_wrappers';
import { UserGroupsWrapperActions } from '../../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../../conversations/registry';
import { deleteCommunity } from '../../../conversations/remove/community';
import { StoredMessages } from '../../../messages/stored_messages';
import { waitForReceiving } from '../../../receiving/receiving_work';
import { startConversations } from '../../../testing/start_conversations';
import { findCachedOurBlindedPubkeyOrLookItUp, loadKnownBlindedKeys } from '../../blinded_ids';
import { notePostedHere } from '../../posted_here';
import { addToMutationCache } from '../../reactions/mutation_cache';
import type { TolvanBatchRequestOption } from '../../requests/batch_options';
import { TolvanBlinding } from '../../requests/blinding';
import { OpenGroupData } from '../../rooms';
import { hostileAnswers } from '../../testing/hostile_server';
import { signPost } from '../../testing/sign_post';
import { makeSubrequestInfo } from '../server_poller';
import { handleBatchPollResults } from './handle_results';
import type { Letter } from './open_letter';

const SERVER = 'https://rooms.example';
const SERVER_KEY = toHex(new Uint8Array(32));
const ID = `${SERVER}/lounge`;
/**
 * The part that the poll results in these tests have in common. Callers spread it and add `body`,
 * an array with one entry per subrequest.
 */
const OK = { status_code: 200, bodyBinary: null };

// The tests share one database and one room, and run in order on the state that the earlier ones
// left. For example, the 9 that the second test expects as `sinceSeqNo` comes from the last answer
// of the first test, and the direct messages of one test create the chat that a later one looks
// up. Moving, skipping or adding a test can therefore change the numbers and bodies that the
// following ones expect.
share(startConversations, 'end');

beforeAll(async () => {
  const deployment = { TOLVAN_DOMAIN: 'ours.example', TOLVAN_LEGACY_IP: '' } as Deployment;
  setStartRecord({ ...getStartRecord(), deployment } as StartRecord);
  await loadKnownBlindedKeys();
  // The handler ignores a response unless it finds both a saved room and a conversation for it, so
  // both are created here. The room has no `maxMessageFetchedSeqNo` yet, so the first answer
  // counts as the first fetch of the room.
  const room = { serverUrl: SERVER, roomId: 'lounge', conversationId: ID };
  await OpenGroupData.saveV2OpenGroupRoom({ ...room, serverPublicKey: SERVER_KEY });
  (await ConvoHub.use().getOrCreateAndWait(ID, 'group')).setActiveAt(1);
});

/**
 * The fixed seed gives the same key pair at each call, so letters from different tests end up in
 * one chat. It is a function because libsodium can't be called before it has loaded.
 */
const author = () => sodium.crypto_sign_seed_keypair(new Uint8Array(32).fill(7));

/**
 * Letters are sent under a blinded id, but their chat is found by the account id: `05` and the 64
 * hex digits of the author's key after its conversion from Ed25519 to X25519.
 */
const getAccountOfAuthor = () =>
  `05${toHex(sodium.crypto_sign_ed25519_pk_to_curve25519(author().publicKey))}`;

/**
 * The id shifts the time by whole seconds, so post 50 is about 33 seconds newer than post 17 if
 * both are written at the same moment. This matters when the room is fetched again from the
 * beginning, because the handler then compares times instead of change numbers.
 */
const write = (id: number, body: string) =>
  signPost({ id, dataMessage: { body }, sigTimestamp: Date.now() + id * 1000 });

async function answer(rows: unknown, sinceSeqNo?: number): Promise<void> {
  const body = [
    { code: 200, body: { capabilities: ['tolvan', 'reactions'] } },
    { code: 200, body: rows },
  ];
  // The subrequests must be in the same order as the entries of `body`. Without `sinceSeqNo`, the
  // handler takes the answer for a fetch from the beginning and treats no row as already known.
  await handleBatchPollResults(SERVER, { ...OK, body }, [
    { type: 'capabilities' },
    { type: 'messages', messages: { roomId: 'lounge', sinceSeqNo } },
  ]);
  // The handler queues the job that applies deletions and reactions and saves the cursor, but
  // doesn't await it. Without this line, a test could read the room too early.
  await waitForReceiving();
}

/** Creates a direct message to us. */
async function writeLetter(id: number, body: string): Promise<Letter> {
  const { publicKey: pubKeyBytes, privateKey: privKeyBytes } = author();
  const recipient = await findCachedOurBlindedPubkeyOrLookItUp(SERVER_KEY, sodium);
  // Give each message its own time, because messages with the same author and time count as one.
  const sigTimestamp = Date.now() + id;
  // The first 32 bytes of libsodium's 64-byte Ed25519 private key are the seed that the wrapper
  // needs.
  const [message] = MultiEncryptWrapperNode.encryptForCommunityInbox([
    {
      plaintext: PellamService.Content.encode({ sigTimestamp, dataMessage: { body } }).finish(),
      sentTimestampMs: sigTimestamp,
      senderEd25519Seed: privKeyBytes.slice(0, 32),
      recipientPubkey: recipient,
      communityPubkey: SERVER_KEY,
    },
  ]).encryptedData;
  // `posted_at` is in seconds, whereas the signed time is in milliseconds.
  return {
    id,
    posted_at: sigTimestamp / 1000,
    message: Buffer.from(message).toString('base64'),
    sender: TolvanBlinding.getBlindedPubKey(
      new Uint8Array(32),
      { pubKeyBytes, privKeyBytes },
      sodium,
    ),
    recipient,
  };
}

async function answerInbox(letters: unknown): Promise<void> {
  const body = [{ code: 200, body: letters }];
  await handleBatchPollResults(SERVER, { ...OK, body }, [{ type: 'inbox', inboxSince: {} }]);
  await waitForReceiving();
}

/**
 * Returns one string per message: the body, followed by the emojis of its reactions, as in `2 👍
 * 🎉`. Where several messages are compared exactly, the tests sort the result first, so the order
 * of storing doesn't matter.
 */
async function see(id = ID): Promise<Array<string | undefined>> {
  const { messages } = await StoredMessages.getMessagesByConversation(id);
  return messages.map(message => {
    const emojis = Object.keys(message.getReacts() ?? {});
    return [message.get('body'), ...emojis].join(' ');
  });
}

const getRoom = () => OpenGroupData.getV2OpenGroupRoom(ID);

test('stores only posts that were signed by their author, and each post once', async () => {
  const [first, second, forged, nobodys, later] = [1, 2, 3, 4, 5].map(id => write(id, `${id}`));
  // Posts 2 and 1 are kept. The third row has the content of another post under its own signature,
  // the fourth names an author who didn't sign it, and the last repeats the signature of the first
  // under a new id. The dropped rows still count for the cursor, which becomes 8, the highest
  // `seqno` here.
  await answer([
    second,
    first,
    { ...forged, data: write(3, 'forged').data },
    { ...nobodys, vessa_id: 'nobody' },
    // The author has sent the first post again, since the response was lost.
    { ...first, id: 8, seqno: 8, posted: first.posted + 30 },
  ]);
  expect((await see()).sort()).toEqual(['1', '2']);
  expect(getRoom()).toMatchObject({
    maxMessageFetchedSeqNo: 8,
    capabilities: ['reactions', 'tolvan'],
  });
  // The second post is repeated in a separate response, so comparing the rows of one response is
  // not enough. The room remembers the start of recent signatures in `recentPosts`. The repeated
  // row also moves the cursor to 9.
  await answer([later, { ...second, id: 9, seqno: 9, posted: second.posted + 30 }]);
  expect((await see()).sort()).toEqual(['1', '2', '5']);
});

test('ignores responses that cannot be read, and asks for the same messages again', async () => {
  const before = getRoom();
  // Neither body is an array, so the handler returns before it changes the room, and the cursor
  // stays at 9.
  await answer({ error: 'busy' });
  await answer(null);
  expect(getRoom()).toEqual(before);
  expect(makeSubrequestInfo(SERVER, new Set(['lounge']))).toEqual([
    { type: 'capabilities' },
    { type: 'pollInfo', pollInfo: { roomId: 'lounge', infoUpdated: 0 } },
    { type: 'messages', messages: { roomId: 'lounge', sinceSeqNo: 9 } },
  ]);
});

test('does not show cleared reactions again if an older response of the server still contains them', async () => {
  const reaction = { index: 0, count: 1, you: false, reactors: [write(1, '').vessa_id] };
  const reactions = { '👍': reaction, '🎉': reaction };
  // Errors are caught for each row while reactions are applied, so the odd rows at the start must
  // not keep the reactions from post 2.
  await answer([
    null,
    { id: 1, seqno: 9, reactions: { '👍': null } },
    { id: 2, seqno: 10, reactions },
  ]);
  expect(await see()).toContain('2 👍 🎉');
  // Stands for a removal of 👍 that has no number from the server yet. Row 11 still lists 👍, but
  // the pending change is applied on top of it, so only 🎉 remains.
  const clear = addToMutationCache({ conversationId: ID, serverId: 2, emoji: '👍' });
  await answer([{ id: 2, seqno: 11, reactions }]);
  expect(await see()).toContain('2 🎉');
  // Once the change has the number 12, it no longer overrides newer rows. Row 13 still lists 👍, so
  // the server's view is shown again.
  Object.assign(addToMutationCache(clear), { seqno: 12 });
  await answer([{ id: 2, seqno: 13, reactions }]);
  expect(await see()).toContain('2 👍 🎉');
});

test('removes a post that was deleted on the server', async () => {
  await answer([{ id: 2, seqno: 14, vessa_id: write(2, '').vessa_id, data: null, deleted: 1 }]);
  expect((await see()).sort()).toEqual(['1', '5']);
});

test('does not bring back a post that the user has deleted', async () => {
  const post = write(15, 'unwanted');
  await answer([post]);
  // Removes only the local copy, so the server still returns the post. The cursor is 15 by now: in
  // the next answer, row 15 counts as known and loses its data, while row 16 is stored.
  await Data.removeMessagesByIds(await Data.getMessageIdsFromServerIds([15], ID));
  // The first poll after a start also returns the last change that we already have.
  await answer([post, write(16, 'new')], 14);
  expect((await see()).sort()).toEqual(['1', '5', 'new']);
});

test('shows a reaction that arrived while the application was closed, even if it comes with a known post', async () => {
  const reaction = { index: 0, count: 1, you: false, reactors: [write(1, '').vessa_id] };
  // With the cursor at 16, post 16 is not stored a second time, yet its 🎉 is applied to the copy
  // that we have.
  await answer([{ ...write(16, 'new'), reactions: { '🎉': reaction } }, write(17, 'later')], 15);
  expect((await see()).sort()).toEqual(['1', '5', 'later', 'new 🎉']);
  // Cleans up for the next test. Empty reactions clear 🎉 because the row has no data; with data,
  // the handler would take it for a new post without reactions and leave them alone.
  await answer(
    [
      { id: 16, seqno: 18, reactions: {} },
      { id: 17, seqno: 19, deleted: 1 },
    ],
    17,
  );
});

test('does not bring back messages that the user has deleted when a room is fetched again from the beginning', async () => {
  const post = write(17, 'unwanted');
  const letters = [await writeLetter(22, 'unwanted'), await writeLetter(23, 'wanted')];
  await answer([post]);
  await answerInbox(letters);
  const ofRoom = await Data.getMessageIdsFromServerIds([17], ID);
  const { messages } = await StoredMessages.getMessagesByConversation(getAccountOfAuthor());
  const ofChat = messages.filter(message => message.get('body') === 'unwanted');
  await Data.removeMessagesByIds([...ofRoom, ...ofChat.map(({ id }) => id)]);
  // The response lacks even the last change that we know, so the server has deleted its old posts. The next
  // poll has to fetch the room from the beginning.
  await answer([], 16);
  // The request asked for changes since 16 although the cursor was 17. An empty answer to that
  // clears the cursor.
  expect(makeSubrequestInfo(SERVER, new Set(['lounge']))[2]).toMatchObject({
    messages: { sinceSeqNo: undefined },
  });
  // Clearing the cursor keeps `newestPostAt`, and only posts with a later time pass now. The
  // unwanted post is not later, so it is skipped. The other one has the time of number 50, so it
  // is stored, as post 18.
  await answer([post, { ...write(50, 'newer'), id: 18, seqno: 18 }]);
  await answerInbox([...letters, await writeLetter(24, 'newer')]);
  expect((await see()).sort()).toEqual(['1', '5', 'new', 'newer']);
  expect((await see(getAccountOfAuthor())).sort()).toEqual(['newer', 'wanted']);
});

test('fetches posts and direct messages again if they could not be stored or decrypted', async () => {
  const posts = [write(20, 'first'), write(21, 'second')];
  const letters = [await writeLetter(30, 'hello'), await writeLetter(31, 'are you there?')];
  // Replacing the first nine characters by one makes the message impossible to decrypt. Its id,
  // 29, lies just before the intact letters, which shows that it is passed over while they are
  // not.
  const garbled = { ...letters[0], id: 29, message: letters[1].message.replace(/.{9}/, 'A') };

  const fullDisk = vi.spyOn(Data, 'saveMessages').mockRejectedValue(new Error('no space'));
  await answer(posts);
  await answerInbox([garbled, ...letters]);
  // The cursor is the lowest of 21, 20 - 1 and 21 - 1, so the next poll starts with the first post
  // that is missing. In the same way, the inbox stops just before letter 30.
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 19, lastInboxIdFetched: 29 });
  fullDisk.mockRestore();

  // This time decryption itself rejects, before any post is stored. The handler never reaches the
  // job that saves the cursor, so it stays at 19.
  const deadWorker = vi.spyOn(MultiEncryptWrapperActions, 'decryptForCommunity');
  deadWorker.mockRejectedValue(new Error('the worker ended'));
  await answer(posts);
  await answerInbox([garbled, ...letters]);
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 19, lastInboxIdFetched: 29 });
  deadWorker.mockRestore();

  await answer(posts);
  await answerInbox(letters);
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 21, lastInboxIdFetched: 31 });
  expect((await see()).sort()).toEqual(['1', '5', 'first', 'new', 'newer', 'second']);
  expect(await see(getAccountOfAuthor())).toEqual(
    expect.arrayContaining(['are you there?', 'hello']),
  );
});

test('if the database is full, fetches new posts and direct messages again later instead of skipping them', async () => {
  const text = 'long '.repeat(500);
  const [post, letter] = [write(32, text), await writeLetter(40, text)];
  const freePages = fillDatabase();
  // Twelve polls are enough to give up on a letter that can't be decrypted, as the next test
  // shows. A full database must not use up these attempts, so both cursors stay one below the
  // waiting message: 32 - 1 and 40 - 1.
  for (let poll = 0; poll < 12; poll++) {
    await answer([post]);
    await answerInbox([letter]);
  }
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 31, lastInboxIdFetched: 39 });
  freePages();
  await answer([post]);
  await answerInbox([letter]);
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 32, lastInboxIdFetched: 40 });
  expect(await see()).toContain(text);
});

test('a direct message that cannot be decrypted or read does not delay later ones, and is skipped in the end', async () => {
  const [deadly, harmless] = [await writeLetter(50, 'boom'), await writeLetter(51, 'after it')];
  // Taken before the spy replaces it. Otherwise, the mock below would call itself endlessly.
  const { decryptForCommunity } = MultiEncryptWrapperActions;
  const worker = vi.spyOn(MultiEncryptWrapperActions, 'decryptForCommunity');
  const pollOften = async () => {
    for (let poll = 0; poll < 12; poll++) await answerInbox([deadly, harmless]);
  };
  worker.mockRejectedValue(new Error('the worker ended'));
  await pollOften();
  // While nothing can be decrypted, the failures don't count against a single letter, so even
  // twelve polls stop before number 50.
  expect(getRoom()).toMatchObject({ lastInboxIdFetched: 49 });

  // Now a batch fails as a whole if it starts with `deadly`. The text `after it` can appear only
  // if `harmless` is also tried in a batch that starts differently.
  worker.mockImplementation(async (items, options) => {
    if (items[0]?.serverId === deadly.id) throw new Error('the worker ended');
    return decryptForCommunity(items, options);
  });
  await answerInbox([deadly, harmless]);
  expect(await see(getAccountOfAuthor())).toContain('after it');
  await pollOften();
  worker.mockRestore();
  expect(getRoom()).toMatchObject({ lastInboxIdFetched: 51 });
  // A letter without a message can't become readable by trying again, so a single poll passes it.
  await answerInbox([{ ...harmless, id: 52, message: null }]);
  expect(getRoom()).toMatchObject({ lastInboxIdFetched: 52 });
});

test('if a poll returns a direct message that we have deleted here, its receiver does not become a contact again', async () => {
  const { sender: member } = await writeLetter(60, 'hello');
  // Earlier messages have revealed this member's account, so the chat has the account's id, not the blinded
  // one.
  const contact = ConvoHub.use().getOrThrow(getAccountOfAuthor());
  const sender = await findCachedOurBlindedPubkeyOrLookItUp(SERVER_KEY, sodium);
  const { identityKey } = await makeTestAccount(1);
  const now = Date.now();
  // Both messages are ours and go to the same member. Their times, `now` and `now + 1`, tell them
  // apart.
  const sent = ['deleted here', 'from another device'].map((body, index) => {
    const sigTimestamp = now + index;
    const [message] = MultiEncryptWrapperNode.encryptForCommunityInbox([
      {
        plaintext: PellamService.Content.encode({ sigTimestamp, dataMessage: { body } }).finish(),
        sentTimestampMs: sigTimestamp,
        senderEd25519Seed: identityKey.ed25519KeyPair.privateKey.slice(0, 32),
        recipientPubkey: member,
        communityPubkey: SERVER_KEY,
      },
    ]).encryptedData;
    const [id, posted_at] = [index + 1, sigTimestamp / 1000];
    return {
      id,
      posted_at,
      message: Buffer.from(message).toString('base64'),
      sender,
      recipient: member,
    };
  });
  const poll = async (letter: Letter) => {
    const body = [{ code: 200, body: [letter] }];
    await handleBatchPollResults(SERVER, { ...OK, body }, [{ type: 'outbox', outboxSince: {} }]);
    await waitForReceiving();
  };
  // Stands for having sent the first message from this device. If the server returns it although
  // it isn't stored, it was deleted here, so it must not approve the contact. The time of the
  // second was not noted, so that one counts as sent from another device.
  await notePostedHere({ serverUrl: SERVER, roomId: 'lounge' }, 'deleted', now);
  await poll(sent[0]);
  expect(contact.isApproved()).toBe(false);
  await poll(sent[1]);
  expect(contact.isApproved()).toBe(true);
  expect(await see(contact.id)).toContain('from another device');
  expect(await see(contact.id)).not.toContain('deleted here');
});

test('survives the responses of a hostile server, and still handles valid ones afterwards', async () => {
  // Replaces the outer `see` in this test. The JSON contains all that is stored about the
  // messages, so `toBe` notices any change, and `toContain` looks for a part of the text.
  const see = async () => JSON.stringify(await StoredMessages.getMessagesByConversation(ID));
  const messages = await see();
  const convo = ConvoHub.use().getOrThrow(ID).getConversationModelProps();
  for (const [type, bodies] of Object.entries(hostileAnswers)) {
    // Each key of `hostileAnswers` needs an entry here, since the lookup would otherwise give
    // undefined.
    const option = {
      capabilities: { type: 'capabilities' },
      pollInfo: { type: 'pollInfo', pollInfo: { roomId: 'lounge', infoUpdated: 0 } },
      messages: { type: 'messages', messages: { roomId: 'lounge' } },
      inbox: { type: 'inbox', inboxSince: {} },
    }[type] as TolvanBatchRequestOption;
    for (const body of bodies) {
      await handleBatchPollResults(SERVER, { ...OK, body: [{ code: 200, body }] }, [option]);
      await waitForReceiving();
    }
  }
  expect(await see()).toBe(messages);
  const { groupAdmins, ...others } = ConvoHub.use().getOrThrow(ID).getConversationModelProps();
  expect({ ...others, groupAdmins: [] }).toEqual(convo);
  expect(groupAdmins).toHaveLength(1000);
  // These polls have no `sinceSeqNo`, and the cursor follows the numbers in the responses, here
  // from 32 back to 1. The inbox cursor is still the 52 of an earlier test.
  expect(getRoom()).toMatchObject({ maxMessageFetchedSeqNo: 1, lastInboxIdFetched: 52 });
  await answer([write(40, 'all is well')]);
  expect(await see()).toContain('all is well');
});

test('if the user leaves a room while its posts are being stored, keeps none of them', async () => {
  const posts = Array.from({ length: 50 }, (_, index) => write(100 + index, `${index}`));
  // Not awaited, because the room has to be left halfway. Posts are stored one after the other, so
  // the others can still be on their way when `0` appears.
  const storing = answer(posts);
  await expect.poll(() => see()).toContain('0');
  const leaving = deleteCommunity(ID);
  // Another answer arrives during the removal. The handler returns early if the room is gone, and
  // its queued job writes nothing if the registry no longer holds the same conversation.
  await Promise.all([storing, answer([write(200, 'late')]), leaving]);
  await waitForReceiving();
  expect(await see()).toEqual([]);
  expect(await Data.getConversationById(ID)).toBeUndefined();
  expect(await UserGroupsWrapperActions.getAllCommunities()).toEqual([]);
});
