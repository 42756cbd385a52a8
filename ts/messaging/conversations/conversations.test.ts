/*
 * Runs the conversation hub, the database and the contacts configuration together and checks what
 * is left after restarts, merges and failures. The tests share one page, so each takes ids made
 * from its own numbers, and hub-wide counts are compared with an earlier count instead of a fixed
 * one. Most follow one path: get a conversation from the hub, change its model, commit, then read
 * the result from the configuration or from a reloaded page. Models fetched before a reload are
 * stale afterwards and have to be fetched again.
 */
import { expect, test, vi } from 'vitest';
import {
  type ConfigMessage,
  type ConfigPush,
  type Contact,
  ContactsConfigWrapperNode,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { refreshZeltolineIdentity } from '../../network/lines/line_identity';
import { listen } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { share } from '../../util/testing/share';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { privateSet } from '../model_friends';
import { startConversations } from '../testing/start_conversations';
import { loadConversations, loadNoConversations } from './load_conversations';
import { handleShowRecoveryPhrasePrompt } from './recovery_phrase_prompt';
import { ConvoHub } from './registry';

const page = share(startConversations, 'end');
/** The account that owns the only Zeltoline (an 11-digit number) of this test. */
let lineOwner = '';

vi.mock('../../network/network_settings', async load => ({
  ...(await load<object>()),
  DudizUZ: {},
}));
vi.mock('../../network/insecure_node_fetch', async load => ({
  ...(await load<object>()),
  // The number has 11 digits and a leading zero, so it stays a string. The last test expects it in
  // the groups 09 123 456 789.
  insecureNodeFetch: async () => Response.json({ number: '09123456789' }),
}));
vi.mock('../../network/lines/line_registry', () => ({
  // Reads `lineOwner` at the time of the call, not when the mock is set up, so a test can change
  // the owner while the page is running.
  vessaIdForZeltoline: async () => lineOwner,
}));

test('after a restart, loads a conversation as it was saved', async () => {
  const id = await page.makeId(2);
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  convo.setActiveAt(1_700_000_000_000);
  await convo.setNickname(' Ben ');
  await convo.setIsApproved(true);
  // A new conversation is not pinned, so this toggle raises its priority from 0 to 1, the value
  // expected after the restart.
  await convo.togglePinned();
  // Earlier versions stored names of any length.
  convo[privateSet]({ displayNameInProfile: 'x'.repeat(60_000) });
  await convo.commit();
  // The configuration already has the nickname without its outer spaces, before any restart.
  expect(await ContactsWrapperActions.get(id)).toMatchObject({ approved: true, nickname: 'Ben' });

  await page.reload();
  const again = ConvoHub.use().getOrThrow(id);
  // A different object proves that the values below were read from storage and are not left over
  // in memory. The name of 60,000 characters comes back with 96.
  expect(again).not.toBe(convo);
  expect(again.getConversationModelProps()).toEqual({
    id,
    type: 'private',
    activeAt: 1_700_000_000_000,
    priority: 1,
    isPrivate: true,
    isApproved: true,
    nickname: 'Ben',
    displayNameInProfile: 'x'.repeat(96),
    expirationMode: 'off',
  });
});

test('takes over settings from another device, and still saves those that the user changes here afterwards', async () => {
  const id = await page.makeId(3);
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  convo.setActiveAt(1);
  await convo.commit();

  const otherDevice = new ContactsConfigWrapperNode(page.secretKey);
  // Starts the other device from our current state. Without this, it would not know the contact
  // that the next line reads and changes.
  otherDevice.merge(toMessages(await ContactsWrapperActions.push()));
  otherDevice.set({ ...(otherDevice.get(id) as Contact), priority: 1, approved: true });
  await ContactsWrapperActions.merge(toMessages(otherDevice.push()));

  // The merged settings are not in the database yet. Saving the nickname must not replace them with the old
  // ones.
  await convo.setNickname('Carl');
  // Both ways of reading agree: the merged priority of 1 counts as pinned, although this device
  // never pinned the chat.
  expect([convo.isPinned(), convo.get('priority'), convo.get('isApproved')]).toEqual([
    true,
    1,
    true,
  ]);
  // Toggles from the merged priority 1 to 0. Had the model kept its old 0, this would pin the chat
  // instead.
  await convo.togglePinned();
  await convo.setIsApproved(false);
  expect(await ContactsWrapperActions.get(id)).toMatchObject({
    priority: 0,
    approved: false,
    nickname: 'Carl',
  });
  expect([convo.isPinned(), convo.isApproved()]).toEqual([false, false]);
});

/**
 * Gives each part of a push a hash, as `merge` expects. The index keeps parts of equal length
 * apart.
 */
const toMessages = ({ data }: ConfigPush): ConfigMessage[] =>
  data.map((part, index) => ({ data: part, hash: `hash ${index} ${part.length}` }));

test('combines changes of several conversations into one event, with their newest state', async () => {
  const ids = [await page.makeId(4), await page.makeId(5)];
  const [first, second] = await Promise.all(
    ids.map(id => ConvoHub.use().getOrCreateAndWait(id, 'private')),
  );
  const told: string[][] = [];
  vi.useFakeTimers();
  // Moves the fake clock past any pause that refreshes of earlier tests may have begun, so that
  // the first refresh below is reported at once.
  vi.advanceTimersByTime(2000);
  const end = listen('conversationsChanged', changed => {
    // Conversations of earlier tests may be reported here, too. They have no last message, so they are left
    // out.
    told.push(changed.flatMap(({ lastMessage }) => lastMessage?.text ?? []));
  });
  for (const text of ['a', 'b', 'c']) {
    // The refresh for 'a' is told immediately. Those for 'b', 'c' and 'd' fall into the pause
    // after it and arrive as one event. The text 'b' never shows up, because the event carries the
    // state at the time of sending, which is 'c' by then.
    first.setLastMessage(text);
    first.triggerUIRefresh();
  }
  second.setLastMessage('d');
  second.triggerUIRefresh();
  vi.advanceTimersByTime(600);
  vi.useRealTimers();
  end();
  expect(told).toEqual([['a'], ['c', 'd']]);
});

test('throws if a conversation is requested before all are loaded, and never creates the same one twice', async () => {
  const hub = ConvoHub.use();
  const id = await page.makeId(6);
  expect(() => hub.getOrCreate(id, 'groupv2')).toThrow('required v3 closed group');
  const convo = hub.getOrCreate(id, 'private');
  // An existing conversation is returned even if the requested type differs. The type matters when
  // one is created, as the refused 'groupv2' above shows.
  expect([hub.get(id), hub.getOrCreate(id, 'group')]).toEqual([convo, convo]);
  // Waits until the new conversation is stored. The reload further down reads the database and
  // could otherwise miss it.
  await convo.initialPromise;
  // The error is thrown directly and not as a rejected promise, so the function itself can be
  // passed to `expect`.
  expect(loadNoConversations).toThrow('Already loaded');

  const known = hub.getConversations().length;
  hub.reset();
  // Deliberately not awaited: the next two requests have to arrive while loading is under way.
  // `get` throws then, whereas `getOrCreateAndWait` waits for the stored conversation.
  const loading = loadConversations();
  expect(() => hub.get(id)).toThrow('needs complete initial fetch');
  const waiting = hub.getOrCreateAndWait(id, 'private');
  await loading;
  expect((await waiting).getConversationModelProps()).toEqual(convo.getConversationModelProps());
  // An unchanged count shows that the request made during loading did not add a second
  // conversation.
  expect(hub.getConversations()).toHaveLength(known);
});

test('if a new conversation could not be saved, tries again at the next message', async () => {
  const id = await page.makeId(8);
  const create = () => ConvoHub.use().getOrCreateAndWait(id, 'private');
  // Fails one save only. The second `create` reaches the real method again.
  vi.spyOn(Data, 'saveConversation').mockRejectedValueOnce(new Error('the disk is full'));
  await expect(create()).rejects.toThrow('the disk is full');
  await create();
  // The hub could still hold the conversation in memory after the failed save, so only a reload
  // proves that the second attempt stored it.
  await page.reload();
  expect(ConvoHub.use().get(id)).toBeDefined();
});

test('asks once to save the recovery password, when there are three conversations', async () => {
  const { showRecoveryPhrasePrompt: shown, dismissedRecoveryPhrasePrompt: dismissed } = SettingsKey;
  const settle = async (count: number) => {
    await handleShowRecoveryPhrasePrompt(count);
    return [Storage.get(shown), Storage.get(dismissed)];
  };
  expect(await settle(2)).toEqual([undefined, undefined]);
  // Going straight to four conversations marks the prompt as dismissed without ever showing it.
  expect(await settle(4)).toEqual([undefined, true]);
  // Removes that mark, so that the count of three is judged with neither setting stored.
  await Storage.remove(dismissed);
  expect(await settle(3)).toEqual([true, undefined]);
  // Once the prompt has been shown, a fourth conversation no longer marks it as dismissed.
  expect(await settle(4)).toEqual([true, undefined]);
});

test('shows the Zeltoline of people without a name, in lists and in texts', async () => {
  const id = await page.makeId(7);
  lineOwner = id;
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  const readNames = () => [
    convo.getNicknameOrRealUsernameOrPlaceholder(),
    convo.getConversationModelProps().placeholderName,
  ];
  // The lookup of the number is still running, so both places fall back: the name to the shortened
  // id, the placeholder to nothing.
  expect(readNames()).toEqual([PubKey.shorten(id), undefined]);
  const name = 'Zeltoline 09 123 456 789';
  await expect.poll(readNames).toEqual([name, name]);
  lineOwner = '';
  // The mock no longer names this id as the owner, so the refresh takes the name away again. It is
  // awaited, hence no polling below.
  await refreshZeltolineIdentity(id);
  expect(readNames()).toEqual([PubKey.shorten(id), undefined]);
});
