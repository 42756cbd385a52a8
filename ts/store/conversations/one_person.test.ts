/** Tests that the store treats a person's account and their blinded id in a community as one person. */
import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { Random } from '../../../zuvodizu/testing/random';
import { MultiEncryptWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { makeTestAccount } from '../../data/testing/test_account';
import {
  addCachedBlindedKey,
  findCachedOurBlindedPubkeyOrLookItUp,
  getKnownAccount,
  loadKnownBlindedKeys,
} from '../../messaging/communities/blinded_ids';
import { mergeKnownChats, waitForSearch } from '../../messaging/communities/find_contacts';
import { handleBatchPollResults } from '../../messaging/communities/polling/results/handle_results';
import { TolvanBlinding } from '../../messaging/communities/requests/blinding';
import { OpenGroupData } from '../../messaging/communities/rooms';
import { addSingleOutgoingMessage } from '../../messaging/conversations/add_message';
import { markAllAsRead } from '../../messaging/conversations/read_state';
import { ConvoHub } from '../../messaging/conversations/registry';
import { flushUIRefresh } from '../../messaging/conversations/ui_refresh';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { replaceMentions } from '../../messaging/messages/texts/mentions';
import { innerHandleSwarmContentMessage } from '../../messaging/receiving/content/handle_content';
import { TolvanDecodedEnvelope } from '../../messaging/receiving/envelopes';
import { waitForReceiving } from '../../messaging/receiving/receiving_work';
import { MessageQueue } from '../../messaging/sending/queue/message_queue';
import { sendMessage } from '../../messaging/sending/send_message';
import { startConversations } from '../../messaging/testing/start_conversations';
import { publishIsOnline } from '../../network/onions/network_status';
import { listen } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { updateConfirmModal, updateConversationSettingsModal } from '../dialogs/slice';
import { search } from '../search/run_search';
import { sectionActions } from '../section/slice';
import {
  addStagedAttachmentsInConversation,
  type StagedAttachment,
} from '../staged_attachments/slice';
import { startStore } from '../start_store';
import type { InboxStore } from '../store';
import { getShownName } from './hooks';
import { getLeftPaneConversationIds } from './list';
import { openConversationWithMessages } from './open_conversation';
import { quoteMessage } from './slice';

const SERVER = 'https://rooms.example';
/**
 * Goes both into the saved room and into the blinding in `meet`. With two different keys, the ids
 * and signatures of the members would not fit the community.
 */
const SERVER_KEY = new Uint8Array(32).fill(9);
const ROOM = `${SERVER}/lounge`;

type Person = Awaited<ReturnType<typeof meet>>;

const page = share(startConversations, 'end');
/**
 * Shared by the tests in their order, together with the registry of conversations and the saved
 * messages. A test therefore has to expect what earlier ones have left, such as their posts in the
 * room.
 */
let store: InboxStore;
/**
 * In seconds. `post`, `accept` and `writeTo` add 1 before they use it, so a later message has a
 * later time, also across tests. Envelopes and sent messages need milliseconds: the first step
 * gives 1_700_000_001, or 1_700_000_001_000 there.
 */
let time = 1_700_000_000;

beforeAll(async () => {
  await loadKnownBlindedKeys();
  await OpenGroupData.saveV2OpenGroupRoom({
    serverUrl: SERVER,
    roomId: 'lounge',
    conversationId: ROOM,
    serverPublicKey: toHex(SERVER_KEY),
    capabilities: ['blind'],
  });
  (await ConvoHub.use().getOrCreateAndWait(ROOM, 'group')).setActiveAt(1);
  store = await startStore();
});

/**
 * Makes a person with an account id and the id under which they write in the community. The tests
 * pass different numbers, because a person whom an earlier test has linked to their account could
 * not be met as a stranger again.
 */
async function meet(number: number) {
  const { accountId, identityKey } = await makeTestAccount(number);
  const { publicKey: pubKeyBytes, privateKey: privKeyBytes } = identityKey.ed25519KeyPair;
  const signingKeys = { pubKeyBytes, privKeyBytes };
  // The result depends on the server's key as well as on the person's own keys. The public half
  // `kA` becomes the blinded id; the secret half `ka` stays inside `sign`.
  const { secretKey: ka, publicKey: kA } = TolvanBlinding.getBlindingValues(
    SERVER_KEY,
    signingKeys,
    sodium,
  );
  const sign = (toSign: Uint8Array) =>
    TolvanBlinding.getTolvanSignature({ blinded: true, ka, kA, toSign, signingKeys });
  return { accountId, blindedId: `15${toHex(kA)}`, sign };
}

/**
 * Reads `time` at the moment of the call, so advance it first. Otherwise a changed name would
 * carry the same update time as the one before and would not count as newer.
 */
const makeProfile = (displayName: string) => ({
  profile: { displayName, lastProfileUpdateSeconds: time },
});

/** Receives a message that the person has written in the community. */
async function post({ blindedId, sign }: Person, name: string): Promise<void> {
  time += 1;
  const dataMessage = { body: `I am ${name}`, ...makeProfile(name) };
  const plaintext = PellamService.Content.encode({ dataMessage }).finish();
  const [data] = MultiEncryptWrapperNode.encryptForCommunity([{ plaintext }]).encryptedData;
  // The signature covers the encrypted bytes, the same ones that `data` carries, so encryption has
  // to come first. `time` serves as id and sequence number too, which makes each row a new one for
  // the room.
  const row = {
    id: time,
    seqno: time,
    vessa_id: blindedId,
    posted: time,
    data: Buffer.from(data).toString('base64'),
    signature: Buffer.from(await sign(data)).toString('base64'),
  };
  // Hands over the answer of a poll without any network. The outer 200 belongs to the whole batch,
  // the inner one to its single part, which answers the single request in the last argument.
  await handleBatchPollResults(
    SERVER,
    { status_code: 200, bodyBinary: null, body: [{ code: 200, body: [row] }] },
    [{ type: 'messages', messages: { roomId: 'lounge' } }],
  );
  await settle();
}

/** Receives the person's answer, which accepts our message request. */
async function accept({ accountId }: Person, name: string): Promise<void> {
  time += 1;
  const messageRequestResponse = { isApproved: true, ...makeProfile(name) };
  // Names the sender by account id alone. Nothing in the envelope or its content mentions the
  // blinded id, so the link between the two has to be found by the receiving code.
  const decodedEnvelope = new TolvanDecodedEnvelope({
    id: '',
    serverId: 1,
    source: accountId,
    senderIdentity: '',
    contentDecrypted: PellamService.Content.encode({ messageRequestResponse }).finish(),
    receivedAtMs: time * 1000,
    sentAtMs: time * 1000,
    messageHash: '',
    messageExpirationFromRetrieve: null,
  });
  await innerHandleSwarmContentMessage({ decodedEnvelope });
  await settle();
}

/** Sends a message to a member whose account may be unknown. */
async function writeTo({ blindedId }: Person, body: string): Promise<void> {
  time += 1;
  // After a merge, `findChat` leads from the blinded id to the chat of the account, and the
  // message goes there. A chat under the blinded id is created only if neither exists.
  const convo =
    ConvoHub.use().findChat(blindedId) ??
    (await ConvoHub.use().getOrCreateAndWait(blindedId, 'private'));
  convo.setActiveAt(time * 1000);
  await convo.setIsApproved(true);
  // Adds the message as already sent, so nothing has to pass through the sending queue. The test
  // about merging during sending uses `sendMessage` instead.
  await addSingleOutgoingMessage(convo, { body, sent_at: time * 1000, sent: true });
  await settle();
}

/**
 * Does nothing if there is no chat under the account id, so call it when the account is known.
 * Null removes the nickname, and the name chosen by the person shows again.
 */
async function nickname({ accountId }: Person, name: string | null): Promise<void> {
  await ConvoHub.use().get(accountId)?.setNickname(name);
  await settle();
}

/**
 * Waits until the work started by a step is done and visible in the store. The refresh comes last
 * because it passes on pending changes, including those made by the waiting and reading before it.
 */
async function settle(): Promise<void> {
  await waitForReceiving();
  await waitForSearch();
  // The user reads the open chat. Changes of an unread one are reported with a delay.
  const open = ConvoHub.use().get(store?.getState().conversations.selectedConversation ?? '');
  if (open) await markAllAsRead(open);
  flushUIRefresh();
}

async function find(query: string): Promise<string[]> {
  // `unwrap` makes a failed search throw here, instead of returning a rejected action without
  // results.
  const result = await store.dispatch(search({ query, searchType: 'global' })).unwrap();
  return result.searchResultContactsAndGroups;
}

// Before the answer arrives, the test attaches to the blinded chat whatever could be lost in a
// merge: pin, notification setting, quote, open dialogs and a staged picture. Afterwards it looks
// for them under the account id.
test('when a member of a community accepts our message request, the open chat continues under their account id', async () => {
  const efe = await meet(2);
  await post(efe, 'Efe');
  await writeTo(efe, 'Hello');
  const member = ConvoHub.use().getOrThrow(efe.blindedId);
  member.setNotificationsFor('disabled');
  await member.togglePinned();
  await openConversationWithMessages(efe.blindedId);
  const [hello] = store.getState().conversations.messages;
  const { id, timestamp } = hello.propsForMessage;
  store.dispatch(
    quoteMessage({
      id,
      convoId: efe.blindedId,
      author: page.accountId,
      referencedMessageSentAt: timestamp!,
    } as never),
  );
  store.dispatch(updateConversationSettingsModal({ conversationId: efe.blindedId } as never));
  const question = { okText: { token: 'clear' }, conversationId: efe.blindedId } as const;
  store.dispatch(updateConfirmModal(question));
  const picture = { stagedAttachmentId: 'picture' } as StagedAttachment;
  store.dispatch(
    addStagedAttachmentsInConversation({
      conversationKey: efe.blindedId,
      newAttachments: [picture],
    }),
  );

  store.dispatch(sectionActions.setIsMainInFront(false));
  await accept(efe, 'Efe');
  expect(store.getState().modals.conversationSettingsModal?.conversationId).toBe(efe.accountId);
  // The answer would still apply to the old chat, which is empty now.
  expect(store.getState().modals.confirmModal).toBeNull();
  // Loading the messages under the new id may end after `accept` does, hence the polling. One
  // message is "Hello", moved from the old chat; the other comes with the answer.
  await expect.poll(() => store.getState().conversations.messages.length).toBe(2);
  // The user had gone back to the list of chats, which stays in front in a small window.
  expect(store.getState().section.isMainInFront).toBe(false);
  const { selectedConversation, quotedMessageByConversation, conversationLookup } =
    store.getState().conversations;
  expect(selectedConversation).toBe(efe.accountId);
  // Compares the whole record, so an entry left behind under the blinded id would fail as well.
  // The attachments below are compared in the same way.
  expect(quotedMessageByConversation).toEqual({
    [efe.accountId]: expect.objectContaining({ id, convoId: efe.accountId }),
  });
  expect(store.getState().stagedAttachments.stagedAttachments).toEqual({
    [efe.accountId]: [picture],
  });
  expect(conversationLookup.get(efe.accountId)).toMatchObject({
    isApproved: true,
    priority: 1,
    currentNotificationSetting: 'disabled',
  });
  expect(getLeftPaneConversationIds(store.getState())).toEqual([efe.accountId, ROOM]);
  expect(await find('efe')).toEqual([efe.accountId]);
  // The old id must stay usable, for example from a link in the interface that still holds it.
  await openConversationWithMessages(efe.blindedId);
  expect(store.getState().conversations.selectedConversation).toBe(efe.accountId);
});

test('shows the same name for a person everywhere, after 150 random changes', async () => {
  const people = await Promise.all([3, 4, 5].map(meet));
  // The expected state: `chosen` is the last name that the person sent, `ours` our nickname for
  // them, and `isAsked` tells whether we have written to them. The keys are the objects in
  // `people`, so a person has to be passed on without copying.
  const names = new Map<Person, { chosen: string; ours?: string | null; isAsked?: boolean }>();
  // The fixed seed repeats the same sequence in each run, so a failure at a certain turn can be
  // reproduced.
  const random = new Random(1);
  // Asks three separate sources for the name: the store, the registry and the text of a mention.
  // The mention starts with "@", which is cut off before comparing.
  const see = (id: string) => [
    getShownName(store.getState(), id),
    ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id),
    replaceMentions(`@${id}`).slice(1),
  ];
  for (let turn = 0; turn < 150; turn++) {
    const person = random.pick(people);
    const known = names.get(person);
    const { accountId, blindedId } = person;
    const name = `Name ${turn}`;
    const action = random.pick(['post', 'accept', 'nickname', 'writeTo', 'open'] as const);
    // The first action for a person is always a post, whatever was drawn, since nobody has a name
    // to compare before that. It also ensures that `known` is set in the branches below.
    if (action === 'post' || !known) {
      await post(person, name);
      names.set(person, { ...known, chosen: name });
    } else if (action === 'accept' && known.isAsked) {
      await accept(person, name);
      names.set(person, { ...known, chosen: name });
    } else if (action === 'nickname' && getKnownAccount(blindedId)) {
      // A nickname outlives later posts. After "Our Name 12" in turn 12, a post in turn 13 changes
      // `chosen` to "Name 13", but "Our Name 12" is still expected. With null, `chosen` applies.
      known.ours = random.pick([null, `Our ${name}`]);
      await nickname(person, known.ours);
    } else if (action === 'writeTo') {
      await writeTo(person, name);
      known.isAsked = true;
    } else {
      // Also reached if "accept" was drawn before we have written to the person, or "nickname"
      // before their account is known.
      await openConversationWithMessages(random.pick([blindedId, accountId, ROOM]));
    }
    for (const [{ accountId, blindedId }, { chosen, ours }] of names) {
      const expected = ours ?? chosen;
      // Until the link is known, the name can be expected under the blinded id alone.
      const ids = getKnownAccount(blindedId) ? [accountId, blindedId] : [blindedId];
      // Names the action that was drawn, which can differ from the one carried out: an "accept"
      // without a request opens a chat instead.
      const context = `after turn ${turn}, ${action}`;
      for (const id of ids) expect(new Set(see(id)), context).toEqual(new Set([expected]));
      if (ids.length === 1) continue;
      // Checks for containing, not equality, because a search for "Name 1" may also find a person
      // called "Name 12".
      expect(await find(expected), context).toContain(accountId);
      expect(await find(expected), context).not.toContain(blindedId);
      const open = store.getState().conversations.selectedConversation;
      expect(open, context).not.toBe(blindedId);
      expect(getLeftPaneConversationIds(store.getState()), context).not.toContain(blindedId);
    }
  }
  // Ensures that the 150 turns have linked all three people. Otherwise the checks for merged chats
  // could have been skipped without notice.
  expect(people.map(({ blindedId }) => getKnownAccount(blindedId))).toEqual(
    people.map(({ accountId }) => accountId),
  );
});

test('recognises posts of a contact, even if they were written before the person became a contact', async () => {
  // Ada posts before she becomes a contact and Bola afterwards, which covers both orders. Neither
  // sends an answer that would reveal the link.
  const [ada, bola] = await Promise.all([6, 7].map(meet));
  await post(ada, 'Ada of the lounge');
  for (const { accountId } of [ada, bola]) {
    const convo = await ConvoHub.use().getOrCreateAndWait(accountId, 'private');
    convo.setActiveAt(1);
    await convo.setNickname('My friend');
    await convo.setIsApproved(true);
  }
  await settle();
  await post(bola, 'Bola of the lounge');
  for (const { accountId, blindedId } of [ada, bola]) {
    // The nickname was given to the account and must show for the blinded id; the name from the
    // post takes the opposite way, to the account.
    expect(getShownName(store.getState(), blindedId)).toBe('My friend');
    expect(ConvoHub.use().getOrThrow(accountId).getRealVessaUsername()).toMatch(/of the lounge/);
    expect(PubKey.isBlinded(blindedId)).toBe(true);
  }
  const { messages } = await StoredMessages.getMessagesByConversation(ROOM);
  expect(messages.map(message => message.getSource())).toContain(ada.blindedId);
});

test("merges a person's two chats at the next start if the application ended before merging them", async () => {
  const femi = await meet(9);
  await post(femi, 'Femi');
  await writeTo(femi, 'Hello');
  const { blindedId, accountId } = femi;
  const serverPublicKey = toHex(SERVER_KEY);
  // Saves the link alone, as if the application had ended right after it. "Hello" is still in the
  // blinded chat until `mergeKnownChats` moves it.
  await addCachedBlindedKey({ blindedId, serverPublicKey, realVessaId: accountId });
  await mergeKnownChats();
  const { messages } = await StoredMessages.getMessagesByConversation(accountId);
  expect(messages.map(message => message.get('body'))).toEqual(['Hello']);
});

test("sends and keeps messages that are written while a person's two chats are merged", async () => {
  const gozi = await meet(10);
  await post(gozi, 'Gozi');
  await writeTo(gozi, 'Hello');
  publishIsOnline(true);
  const queue = MessageQueue.use();
  const toMember = vi.spyOn(queue, 'sendToOpenGroupV2BlindedRequest').mockResolvedValue();
  const toAccount = vi.spyOn(queue, 'sendToPubKey').mockResolvedValue();
  const member = ConvoHub.use().getOrThrow(gozi.blindedId);
  await member.setOriginConversationID(ROOM);
  let arrive = () => {};
  // Occupies the job queue of the blinded chat until `arrive` is called, which holds the merge
  // open. `arrive` gets its real function when the job starts, so it must not be called earlier.
  void member.queueJob(() => new Promise<void>(resolve => (arrive = resolve)));
  // Not awaited yet, since it cannot finish while the job above is pending. The approved account
  // chat in the next line shows that the answer has been handled up to the merge.
  const accepted = accept(gozi, 'Gozi');
  await expect.poll(() => ConvoHub.use().get(gozi.accountId)?.isApproved()).toBe(true);
  await sendMessage(member, { body: 'still under way' });
  // Writes through the old chat object at the very moment when the merge is announced, the latest
  // point at which a sender may still hold it.
  const stop = listen('chatMerged', () => void sendMessage(member, { body: 'just before' }));
  arrive();
  await accepted;
  stop();
  // Counts both queues together, as a message may leave under either id, depending on how far the
  // merge has come. What matters is that neither of the two is lost.
  const countSent = () => toMember.mock.calls.length + toAccount.mock.calls.length;
  await expect.poll(countSent).toBe(2);
  await settle();
  expect(getLeftPaneConversationIds(store.getState())).not.toContain(gozi.blindedId);
  const { messages } = await StoredMessages.getMessagesByConversation(gozi.accountId);
  const bodies = messages.map(message => message.get('body'));
  expect(bodies).toEqual(expect.arrayContaining(['Hello', 'still under way', 'just before']));
  // Gives the shared queue its real methods back for the test that follows.
  vi.restoreAllMocks();
});

test('recognises a member of a community who accepts our message request after we have left the community', async () => {
  const dayo = await meet(8);
  await findCachedOurBlindedPubkeyOrLookItUp(toHex(SERVER_KEY), sodium);
  await post(dayo, 'Dayo');
  await writeTo(dayo, 'Hello');
  // The steps that need the room come before this line. The answer arrives afterwards, so the
  // member has to be recognised from what was kept apart from the room's record.
  await OpenGroupData.removeV2OpenGroupRoom(ROOM);
  await accept(dayo, 'Dayo');
  expect(await find('dayo')).toEqual([dayo.accountId]);
  const { messages } = await StoredMessages.getMessagesByConversation(dayo.accountId);
  expect(messages.map(message => message.get('body'))).toContain('Hello');
});
