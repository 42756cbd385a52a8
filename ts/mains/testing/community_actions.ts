/** Actions of a device in communities. `id` is the id of a room's conversation. */
import sharp from 'sharp';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import {
  readAttachmentData,
  writeNewAttachmentData,
} from '../../messaging/attachments/stored_files';
import { OpenGroupUtils } from '../../messaging/communities/addresses';
import {
  changeRoomDetailsTolvanV3,
  changeRoomPicture,
} from '../../messaging/communities/change_details';
import { joinOpenGroupV2WithUIEvents } from '../../messaging/communities/join';
import { getOpenGroupManager } from '../../messaging/communities/polling/community_manager';
import { startPollingCommunities } from '../../messaging/communities/polling/start_polling';
import { clearTolvanReactionByServerId } from '../../messaging/communities/reactions/clear_reaction';
import {
  deleteTolvanMessageByServerIds,
  tolvanV3BanUser,
} from '../../messaging/communities/requests/moderate';
import { ConvoHub } from '../../messaging/conversations/registry';
import { deleteCommunity } from '../../messaging/conversations/remove/community';
import type { MessageModel } from '../../messaging/messages/message';
import { getMessagePropStatus } from '../../messaging/messages/render_props/message_props';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { sendMessageReaction } from '../../messaging/reactions/send_reaction';
import { waitForReceiving } from '../../messaging/receiving/receiving_work';
import { retrySend } from '../../messaging/sending/resend';
import { sendMessage } from '../../messaging/sending/send_message';
import { PubKey } from '../../shared/pub_key';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';

/**
 * Turns the id of a conversation into the room that the requests to the server need.
 */
const getRoom = OpenGroupUtils.getOpenGroupV2FromConversationId;

async function getMessages(id: string): Promise<MessageModel[]> {
  const what = { conversationId: id, limit: 100_000, skipTimerInit: true };
  // The store returns the newest message first, so the list is turned round.
  return (await StoredMessages.getLastMessagesByConversation(what)).reverse();
}

/**
 * Finds the oldest post whose text matches exactly. If two posts say "Hi", the later one can't be
 * reached, so tests should use distinct texts. Throws if there is none, for example because the
 * device has not polled yet.
 */
async function findPost(id: string, body: string): Promise<MessageModel> {
  const message = (await getMessages(id)).find(one => one.get('body') === body);
  if (!message) throw new Error(`there is no "${body}" in ${id}`);
  return message;
}

/**
 * Device.ts spreads these actions into its own, where tests call them by name from another
 * process. Most take a room's id and a post's text instead of internal ids, and look the message
 * up through findPost.
 */
export const communityActions = {
  joinCommunity: (url: string) => joinOpenGroupV2WithUIEvents(url, false),
  startCommunities: startPollingCommunities,
  /** Simulates that another of our devices joins a community: changes only the configuration. */
  addToConfiguration: (url: string) => UserGroupsWrapperActions.setCommunityByFullUrl(url, 0),
  // Reads the configuration and not the list of chats, so a test can tell whether a room is in the
  // one but not in the other.
  readConfiguration: async () =>
    (await UserGroupsWrapperActions.getAllCommunities()).map(one => one.fullUrlWithPubkey),
  leaveCommunity: deleteCommunity,
  async pollCommunities() {
    // Asks each room's poller for one round, all at the same time. If one of them fails, the whole
    // action fails.
    await Promise.all(
      [...getOpenGroupManager().pollers.values()].map(poller => poller.compactPoll()),
    );
    // A finished poll does not mean that its messages are processed, so wait for that too.
    // Otherwise a test could look at the room too early.
    await waitForReceiving();
  },
  // Throws if the device has no chat for this room, so join it first.
  writePost: (id: string, body: string) => sendMessage(ConvoHub.use().getOrThrow(id), { body }),
  /** Shifts `Date.now()` of this page, as if the computer's clock were wrong. */
  async shiftClock(ms: number) {
    // Keeps the current function, so shifts add up: 1000 and then 500 give 1500 ms. A plain new
    // Date() is not shifted.
    const { now } = Date;
    Date.now = () => now() + ms;
  },
  /** Resends the failed messages. */
  async resendFailed(id: string) {
    const failed = (await getMessages(id)).filter(one => getMessagePropStatus(one) === 'error');
    for (const message of failed) await retrySend(message);
  },
  async sendFile(id: string, fileName: string, content: string) {
    const data = new TextEncoder().encode(content);
    // The file must be stored first, because the message refers to it by its path.
    const path = await writeNewAttachmentData(data);
    // The size counts encoded bytes, not characters: "é" is one character but two bytes.
    const file = { path, fileName, contentType: 'text/plain', size: data.length };
    // The file name is also the text of the post, so findPost can find the post by it.
    await sendMessage(ConvoHub.use().getOrThrow(id), { body: fileName, attachments: [file] });
  },
  acceptLetters: () => Storage.put(SettingsKey.hasBlindedMsgRequestsEnabled, true),
  /** Sends a direct message to the author of a post, who is known only by a blinded id. */
  async writeToAuthor(id: string, post: string, body: string) {
    const author = (await findPost(id, post)).get('source') ?? '';
    const convo = await ConvoHub.use().getOrCreateAndWait(author, 'private');
    // Awaited before sending, so that the chat already knows through which room its author was
    // met.
    await convo.setOriginConversationID(id);
    await sendMessage(convo, { body });
    // The test needs this blinded id to address the chat afterwards.
    return author;
  },
  // Reduces the result to true or false, which is all that a test in another process needs.
  react: async (id: string, body: string, emoji: string) =>
    Boolean(await sendMessageReaction((await findPost(id, body)).id, emoji)),
  // The server knows a post by its own number, so the post must have reached it. The exclamation
  // mark only quiets the compiler and checks nothing at run time.
  clearReaction: async (id: string, body: string, emoji: string) =>
    clearTolvanReactionByServerId(emoji, (await findPost(id, body)).get('serverId')!, getRoom(id)),
  deletePost: async (id: string, body: string) =>
    deleteTolvanMessageByServerIds([(await findPost(id, body)).get('serverId')!], getRoom(id)),
  banAuthor: async (id: string, body: string) =>
    tolvanV3BanUser(PubKey.cast((await findPost(id, body)).get('source')), getRoom(id), true),
  changeRoomDetailsTolvanV3,
  async changeRoomPicture(id: string, background: string) {
    // Draws a plain square of 50 by 50 pixels in the given colour, so that no picture file is
    // needed.
    const picture = sharp({ create: { width: 50, height: 50, channels: 3, background } });
    const bytes = new Uint8Array(await picture.png().toBuffer());
    // The picture is handed over as an object URL made from the PNG bytes.
    return changeRoomPicture(id, URL.createObjectURL(new Blob([bytes])));
  },
  /** Returns a room as the user sees it, oldest message first. */
  async lookAtRoom(id: string) {
    const convo = ConvoHub.use().get(id);
    // Null tells a room that this device does not have from one without posts, which gives an
    // empty list.
    if (!convo) return null;
    const posts = (await getMessages(id)).map(message => {
      const { text, direction, status, reacts = {}, attachments } = message.getPropsForMessage();
      const reactions = Object.entries(reacts).map(([emoji, { count }]) => `${emoji}${count}`);
      // A file without a local path has not been downloaded, which gives for example "notes.txt
      // missing".
      const files = attachments?.map(file => `${file.fileName} ${file.path ? 'here' : 'missing'}`);
      const isOurs = direction === 'outgoing';
      // Only our own posts show a status. Empty parts drop out, so a failed post with two likes
      // and a file reads "Hi, error, 👍2, notes.txt here", and the same post from someone else has
      // no "error".
      return [text, isOurs && status, ...reactions, ...(files ?? [])].filter(Boolean).join(', ');
    });
    const path = convo.getAvatarInProfilePath();
    // Without a picture, dominant stays undefined and isPictureRed is false. The test looks only
    // at the green part of the main colour, so compare red with a colour that has much green, such
    // as white or green.
    const { dominant } = path ? await sharp(await readAttachmentData(path)).stats() : {};
    return {
      name: convo.getRealVessaUsername(),
      isPictureRed: dominant !== undefined && dominant.g < 50,
      posts,
    };
  },
};
