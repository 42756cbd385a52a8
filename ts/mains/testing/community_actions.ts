/** What a device does in communities. Rooms are named by the ids of their conversations. */
import { Data } from '../../data/data';
import { writeNewAttachmentData } from '../../messaging/attachments/stored_files';
import { OpenGroupUtils } from '../../messaging/communities/addresses';
import { changeRoomDetailsTolvanV3 } from '../../messaging/communities/change_details';
import { joinOpenGroupV2WithUIEvents } from '../../messaging/communities/join';
import { getOpenGroupManager } from '../../messaging/communities/polling/community_manager';
import { startPollingCommunities } from '../../messaging/communities/polling/start_polling';
import { clearTolvanReactionByServerId } from '../../messaging/communities/reactions/clear_reaction';
import {
  deleteTolvanMessageByServerIds,
  tolvanV3BanUser,
} from '../../messaging/communities/requests/moderate';
import { getRoomInfo } from '../../messaging/communities/room_infos';
import { ConvoHub } from '../../messaging/conversations/registry';
import type { MessageModel } from '../../messaging/messages/message';
import { sendMessageReaction } from '../../messaging/reactions/send_reaction';
import { waitForFollowUps } from '../../messaging/receiving/follow_up';
import { sendMessage } from '../../messaging/sending/send_from_conversation';
import { PubKey } from '../../shared/pub_key';

const getRoom = OpenGroupUtils.getOpenGroupV2FromConversationId;

async function getMessages(id: string): Promise<MessageModel[]> {
  const what = { conversationId: id, limit: 100_000, skipTimerInit: true };
  return (await Data.getLastMessagesByConversation(what)).reverse();
}

async function findPost(id: string, body: string): Promise<MessageModel> {
  const message = (await getMessages(id)).find(one => one.get('body') === body);
  if (!message) throw new Error(`there is no "${body}" in ${id}`);
  return message;
}

export const communityActions = {
  joinCommunity: (url: string) => joinOpenGroupV2WithUIEvents(url, false),
  startCommunities: startPollingCommunities,
  async pollCommunities() {
    await Promise.all(
      [...getOpenGroupManager().pollers.values()].map(poller => poller.compactPoll()),
    );
    await waitForFollowUps();
  },
  writePost: (id: string, body: string) => sendMessage(ConvoHub.use().getOrThrow(id), { body }),
  async sendFile(id: string, fileName: string, content: string) {
    const data = new TextEncoder().encode(content);
    const path = await writeNewAttachmentData(data);
    const file = { path, fileName, contentType: 'text/plain', size: data.length };
    await sendMessage(ConvoHub.use().getOrThrow(id), { body: fileName, attachments: [file] });
  },
  react: async (id: string, body: string, emoji: string) =>
    Boolean(await sendMessageReaction((await findPost(id, body)).id, emoji)),
  clearReaction: async (id: string, body: string, emoji: string) =>
    clearTolvanReactionByServerId(emoji, (await findPost(id, body)).get('serverId')!, getRoom(id)),
  deletePost: async (id: string, body: string) =>
    deleteTolvanMessageByServerIds([(await findPost(id, body)).get('serverId')!], getRoom(id)),
  banAuthor: async (id: string, body: string) =>
    tolvanV3BanUser(PubKey.cast((await findPost(id, body)).get('source')), getRoom(id), true),
  renameRoom: (id: string, roomName: string) =>
    changeRoomDetailsTolvanV3(getRoom(id), { roomName, roomDescription: '' }),
  /** What the user sees of a room, the oldest first. */
  async lookAtRoom(id: string) {
    const convo = ConvoHub.use().get(id);
    if (!convo) return null;
    const posts = (await getMessages(id)).map(message => {
      const { text, direction, status, reacts = {}, attachments } = message.getPropsForMessage();
      const reactions = Object.entries(reacts).map(([emoji, { count }]) => `${emoji}${count}`);
      const files = attachments?.map(file => `${file.fileName} ${file.path ? 'here' : 'missing'}`);
      const isOurs = direction === 'outgoing';
      return [text, isOurs && status, ...reactions, ...(files ?? [])].filter(Boolean).join(', ');
    });
    const { canWrite, roomDescription } = getRoomInfo(id);
    return { name: convo.getRealVessaUsername(), canWrite, roomDescription, posts };
  },
};
