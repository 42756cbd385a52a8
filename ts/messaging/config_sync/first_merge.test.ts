/*
 * Plays the restore of an account on a new device where the user changes chats and the name before
 * the old configuration arrives. Two separate configuration objects act as the old device, and
 * what they push is handed to ConfigMessageHandler as if it came from the swarm. The checks then
 * show that newer local changes win, while values the user has not touched come from the old
 * device.
 */
import { expect, test } from 'vitest';
import {
  ContactsConfigWrapperNode,
  UserConfigWrapperNode,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import { DURATION } from '../../util/constants';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { share } from '../../util/testing/share';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { delete1o1 } from '../conversations/remove/private_chat';
import { ProfileManager } from '../profiles/profile_manager';
import { startConversations } from '../testing/start_conversations';
import { ConfigMessageHandler } from './merge';

const page = share(startConversations, 'end');

test('a restored device keeps what the user has changed before the contacts have arrived', async () => {
  // With a clock that is one day behind, everything the old device writes is older than what the
  // test does below.
  const yesterday = { now: () => Date.now() - DURATION.DAYS };
  const old = new ContactsConfigWrapperNode(page.secretKey, null, yesterday);
  const oldProfile = new UserConfigWrapperNode(page.secretKey, null, yesterday);
  oldProfile.setName('Amaka');
  const ids = await Promise.all([2, 3, 4, 5].map(page.makeId));
  const names = ['Bisi', 'Chidi', 'Dayo', 'Emeka'];
  ids.forEach((id, i) => {
    old.set({ id, name: names[i], approved: true, approvedMe: true, nickname: `${names[i]}!` });
  });
  await UserConfigWrapperActions.restore({ name: '0800', priority: -1 });
  const [bisi, chidi, dayo, emeka] = ids;

  const open = async (id: string): Promise<ConversationModel> => {
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    // isContactToStoreInWrapper accepts a conversation that is active or blocked, so this puts the
    // person into our configuration before the merge.
    convo.setActiveAt(Date.now());
    await convo.commit();
    return convo;
  };
  await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  await ConvoHub.use().getOrCreateAndWait(bisi, 'private');
  await BlockedNumberController.block(bisi);
  const renamed = await open(chidi);
  await open(dayo);
  await open(emeka);
  await renamed.setNickname('C.');
  await renamed.togglePinned();
  await delete1o1(dayo, { justHidePrivate: false, keepMessages: false });
  await ProfileManager.updateOurProfileDisplayName('Amaka O.');

  const item = { storedAt: Date.now(), expiration: Date.now() + 1e6 };
  await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu(
    [old, oldProfile].map(object => {
      // Only the first part of each push is delivered, so each configuration has to fit into one
      // part. The namespace can serve as the hash because it differs between the two objects.
      const { data, namespace } = object.push();
      return { ...item, hash: `${namespace}`, namespace, data: fromUInt8ArrayToBase64(data[0]) };
    }),
  );
  const describe = (id: string) => {
    // A missing conversation would give four undefined values, so the false values expected for
    // Dayo also prove that the conversation still exists.
    const convo = ConvoHub.use().get(id);
    return [convo?.getNickname(), convo?.isBlocked(), convo?.isPinned(), convo?.isHidden()];
  };
  expect(describe(bisi)).toEqual(['Bisi!', true, false, false]);
  expect(describe(chidi)).toEqual(['C.', false, true, false]);
  expect(describe(dayo)).toEqual([undefined, false, false, true]);
  expect(describe(emeka)).toEqual(['Emeka!', false, false, false]);
  expect(getCachedUserConfig().name).toBe('Amaka O.');
  expect(ConvoHub.use().get(page.accountId)?.getRealVessaUsername()).toBe('Amaka O.');
});
