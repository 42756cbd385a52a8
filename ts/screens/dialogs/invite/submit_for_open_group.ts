/*
 * Invites people to a community by sending each of them a private message that carries the
 * community's link and name. The link comes from the user's synced configuration and the name from
 * the conversation, and both lookups must succeed before anything is announced or sent.
 */
import { tStripped } from '../../../localization/locale_tools';
import { VessaUtilUserGroups } from '../../../messaging/config_sync/mirrors/user_groups';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { sendMessage } from '../../../messaging/sending/send_message';
import { ToastUtils } from '../../../shared/notices';

/** Sends each person a message with the invitation. The chat with them shows whether it was sent. */
export async function submitForOpenGroup(conversationId: string, people: string[]): Promise<void> {
  const community = ConvoHub.use().getOrThrow(conversationId);
  if (!community.isOpenGroupV2()) throw new Error(`${conversationId} is no community`);
  const entry = await VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId);
  if (!entry) {
    throw new Error('the community is missing in the configuration');
  }
  const communityInvitation = {
    url: entry.fullUrlWithPubkey,
    name: community.getNicknameOrRealUsernameOrPlaceholder(),
  };
  ToastUtils.pushToastInfo(
    'sendingInvites',
    tStripped('groupInviteSending', { count: people.length }),
  );
  // The messages go out side by side. The first failure rejects the whole call, while sends
  // already under way carry on.
  await Promise.all(people.map(id => sendInvitation(id, communityInvitation)));
}

async function sendInvitation(id: string, communityInvitation: { url: string; name: string }) {
  // Somebody without a chat gets one here, since the message needs a conversation to go into.
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  await sendMessage(convo, { body: '', communityInvitation });
}
