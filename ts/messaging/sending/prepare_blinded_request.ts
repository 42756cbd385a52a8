import { UserUtils } from '../../identity/user';
import { tr } from '../../localization/locale_tools';
import { NetworkTime } from '../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../shared/community_records';
import { ToastUtils } from '../../shared/notices';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { OpenGroupUtils } from '../communities/addresses';
import { OpenGroupData } from '../communities/rooms';
import type { ConversationModel } from '../conversations/conversation';
import { StoredMessages } from '../messages/stored_messages';
import { OpenGroupVisibleMessage, type VisibleMessageParams } from './content/visible_messages';
import { MessageQueue } from './queue/message_queue';

/**
 * Encrypts a direct message to a member of a community whose account id we don't know. Returns the function that
 * sends it. The community's server stores it in the member's inbox, which accepts only texts.
 */
export async function prepareBlindedMessageRequest(
  convo: ConversationModel,
  params: VisibleMessageParams,
): Promise<() => Promise<void>> {
  if (!params.body) throw new Error('Only texts can be sent to members of communities');
  const origin = convo.getConversationIdOrigin();
  if (!origin) throw new Error('The community of this conversation is not known');
  const room = findRoomOfServer(origin);
  if (!room?.serverPublicKey) {
    ToastUtils.pushToastError('no-tolvan-matching', tr('communityLeftCannotWrite'));
    throw new Error(`Could not find room with matching server url: ${origin}`);
  }
  const message = new OpenGroupVisibleMessage(params);
  const { encryptedData } = await MultiEncryptWrapperActions.encryptForCommunityInbox([
    {
      communityPubkey: room.serverPublicKey,
      plaintext: message.plainTextBuffer(),
      senderEd25519Seed: await UserUtils.getUserEd25519Seed(),
      recipientPubkey: convo.id,
      sentTimestampMs: message.createAtNetworkTimestamp,
    },
  ]);
  const [encryptedContent] = encryptedData;
  if (!encryptedContent) {
    throw new Error('MultiEncryptWrapperActions.encryptForCommunityInbox failed');
  }
  convo.setActiveAt(NetworkTime.now());
  const letter = { encryptedContent, message, recipientBlindedId: convo.id, roomInfos: room };
  return async () => {
    await MessageQueue.use().sendToOpenGroupV2BlindedRequest(letter);
    await acceptReceiver(params.dbMessageIdentifier);
  };
}

/**
 * Marks the receiver as accepted if the message has reached the server. Not earlier: we send our account id to
 * people whom we have accepted, for example with read receipts, but this one doesn't know it yet.
 */
async function acceptReceiver(messageId: string): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId, true);
  // The chat may have been merged with that of the receiver's account in the meantime.
  if (message?.get('serverId')) await message.getConversation()?.setIsApproved(true);
}

/**
 * Returns the room where the chat began. If we have left it, returns another room on the same server: direct
 * messages are stored for the server, not for a room.
 */
function findRoomOfServer(conversationId: string): OpenGroupV2Room | undefined {
  const { serverUrl } = OpenGroupUtils.getOpenGroupV2FromConversationId(conversationId);
  const [other] = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  return OpenGroupData.getV2OpenGroupRoom(conversationId) ?? other;
}
