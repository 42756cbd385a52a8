import { tStripped } from '../../../localization/locale_tools';
import { VessaUtilUserGroups } from '../../../messaging/config_sync/mirrors/user_groups';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { sendMessage } from '../../../messaging/sending/send_from_conversation';
import { ToastUtils } from '../../../shared/notices';
import { log } from '../../../util/logger';

/** Each invitation is a message in the chat with that person, which shows what becomes of it. */
export async function submitForOpenGroup(conversationId: string, people: string[]): Promise<void> {
  const community = ConvoHub.use().getOrThrow(conversationId);
  if (!community.isOpenGroupV2()) throw new Error(`${conversationId} is no community`);
  const entry = await VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId);
  if (!entry) {
    log.warn('the community to invite to was not found in the configuration');
    return;
  }
  const communityInvitation = {
    url: entry.fullUrlWithPubkey,
    name: community.getNicknameOrRealUsernameOrPlaceholder(),
  };
  ToastUtils.pushToastInfo(
    'sendingInvites',
    tStripped('groupInviteSending', { count: people.length }),
  );
  for (const id of people) {
    sendInvitation(id, communityInvitation).catch(error => {
      log.error('somebody was not invited to the community:', error);
    });
  }
}

async function sendInvitation(id: string, communityInvitation: { url: string; name: string }) {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  await sendMessage(convo, { body: '', communityInvitation });
}
