import { tStripped } from '../../../localization/locale_tools';
import { VessaUtilUserGroups } from '../../../messaging/config_sync/mirrors/user_groups';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { sendMessage } from '../../../messaging/sending/send_message';
import { ToastUtils } from '../../../shared/notices';
import { log } from '../../../util/logger';

/** Sends each person a message with the invitation. The chat with them shows whether it was sent. */
export async function submitForOpenGroup(conversationId: string, people: string[]): Promise<void> {
  const community = ConvoHub.use().getOrThrow(conversationId);
  if (!community.isOpenGroupV2()) throw new Error(`${conversationId} is no community`);
  const entry = await VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId);
  if (!entry) {
    log.warn('no invitations were sent: the community is missing in the configuration');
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
      log.error('sending an invitation to a community failed:', error);
    });
  }
}

async function sendInvitation(id: string, communityInvitation: { url: string; name: string }) {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  await sendMessage(convo, { body: '', communityInvitation });
}
