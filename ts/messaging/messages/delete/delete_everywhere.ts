/** Deletes messages on all devices and in the network. If that fails, they are also kept on this device. */
import difference from 'lodash/difference.js';
import { getSodiumRenderer } from '../../../identity';
import { runWithPatience } from '../../../network/run_with_patience';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { NetworkTime } from '../../../network/storage/network_time';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { uuidV4 } from '../../../util/uuid';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { deleteCopies } from '../../communities/delete_copies';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { noteDeletedForEveryone } from '../../communities/posted_here';
import { deleteTolvanMessageByServerIds } from '../../communities/requests/moderate';
import type { ConversationModel } from '../../conversations/conversation';
import { fetchGroupMessages } from '../../groups/poll_group';
import { noteCarriedOut } from '../../receiving/content/unsend';
import { waitForReceiving } from '../../receiving/receiving_work';
import { UnsendMessage } from '../../sending/content/control_messages';
import { GroupUpdateDeleteMemberContentMessage } from '../../sending/content/group_updates';
import { MessageQueue } from '../../sending/queue/message_queue';
import type { MessageModel } from '../message';
import { StoredMessages } from '../stored_messages';
import { deleteMessagesFromSwarmOnly } from './delete_from_swarm';
import { deleteOrMarkAsDeletedMessages } from './delete_or_mark';
import { withdrawMessages } from './withdraw';

const { Default } = SnodeNamespaces;

/** Deletes messages for everybody in the conversation. Returns false if that has failed. */
export async function deleteMessagesEverywhere(
  conversation: ConversationModel,
  selected: MessageModel[],
): Promise<boolean> {
  const deleteByKind = chooseWay(conversation);
  const { messages, keepAsFailed } = await withdrawMessages(selected);
  const isDone = await deleteByKind(conversation, messages).catch(error => {
    log.error(`deleteMessagesEverywhere failed for ${conversation.idForLogging()}:`, error);
    return false;
  });
  if (!isDone) await keepAsFailed();
  return isDone;
}

function chooseWay(conversation: ConversationModel) {
  if (conversation.isOpenGroupV2()) return doDeleteSelectedMessagesInTOLVAN;
  if (conversation.isMe()) return unsendMessageJustForThisUserAllDevices;
  if (PubKey.is05Pubkey(conversation.id) && conversation.isPrivate()) return deleteFromPrivateChat;
  if (conversation.isClosedGroupV2()) return deleteFromGroup;
  throw new Error(`messages of ${conversation.idForLogging()} can only be deleted on this device`);
}

async function doDeleteSelectedMessagesInTOLVAN(
  conversation: ConversationModel,
  selected: MessageModel[],
): Promise<boolean> {
  const room = conversation.toOpenGroupV2();
  const messages = await findUnconfirmed(selected, () => fetchPosts(room.serverUrl));
  const ids = messages.map(({ id }) => id);
  const serverIds = getServerIds(messages);
  await noteDeletedForEveryone(conversation.id, ids, true);
  if (serverIds.length > 0 && !(await deleteTolvanMessageByServerIds(serverIds, room))) {
    log.info('failed to remove all those serverIds from the tolvan. not removing them locally');
    await noteDeletedForEveryone(conversation.id, ids, false);
    return false;
  }
  // A poll that began earlier may have replaced the server id of a post that was sent twice.
  const current = await StoredMessages.getMessagesById(ids);
  await deleteCopies(room, difference(getServerIds(current), serverIds));
  await deleteHere(conversation, messages, 'complete');
  return true;
}

const getServerIds = (messages: MessageModel[]) =>
  messages.flatMap(message => message.get('serverId') ?? []);

async function unsendMessageJustForThisUserAllDevices(
  conversation: ConversationModel,
  messages: MessageModel[],
): Promise<boolean> {
  const requests = getUnsendMessagesObjects1o1(
    messages.filter(message => message.getMessageHash() || mayHaveArrived(message)),
  );
  const areAllConfirmed = messages.every(message => message.getMessageHash());
  if (!(await deleteFromSwarm(conversation, messages))) return false;
  // Queue the requests first, so that a crash before the next step does not lose them.
  await tellOurDevices(requests);
  await deleteHere(conversation, messages, 'complete');
  if (areAllConfirmed) noteCarriedOut(requests);
  return true;
}

async function deleteFromPrivateChat(
  conversation: ConversationModel,
  messages: MessageModel[],
): Promise<boolean> {
  const requests = getUnsendMessagesObjects1o1(messages);
  const areAllConfirmed = messages.every(message => message.getMessageHash());
  if (!(await deleteFromSwarm(conversation, messages))) return false;
  const peer = PubKey.cast(conversation.id);
  // Queue all requests at once. Otherwise a crash in between could delete the message on our other devices,
  // but not for the other person.
  await Promise.all([
    queueAll(requests, message => MessageQueue.use().sendToPubKey(peer, message, Default)),
    tellOurDevices(requests),
  ]);
  await deleteHere(conversation, messages, 'markDeletedGlobally');
  if (areAllConfirmed) noteCarriedOut(requests);
  return true;
}

/**
 * Deletes messages of a group for all members. If we are not an admin, members accept only deletions of our
 * own messages, and the swarm keeps its copies.
 */
async function deleteFromGroup(
  conversation: ConversationModel,
  selected: MessageModel[],
): Promise<boolean> {
  const groupPk = conversation.id as GroupPubkeyType;
  const messages = await findUnconfirmed(selected, () => fetchGroupMessages(groupPk));
  const secretKey = (await UserGroupsWrapperActions.getGroup(groupPk))?.secretKey ?? undefined;
  if (secretKey?.length && !(await deleteFromSwarm(conversation, messages))) {
    return false;
  }
  const messageHashes = messages.flatMap(message => message.getMessageHash() ?? []);
  if (messageHashes.length > 0) {
    const message = new GroupUpdateDeleteMemberContentMessage({
      groupPk,
      messageHashes,
      secretKey,
      sodium: await getSodiumRenderer(),
      createAtNetworkTimestamp: NetworkTime.now(),
      dbMessageIdentifier: uuidV4(),
      expirationType: 'unknown',
      expireTimer: 0,
    });
    if (!(await MessageQueue.use().sendToGroupV2NonDurably({ message }))) return false;
  }
  await deleteHere(conversation, messages, 'markDeletedGlobally');
  return true;
}

const deleteFromSwarm = (conversation: ConversationModel, messages: MessageModel[]) =>
  runWithPatience(signal => deleteMessagesFromSwarmOnly(conversation, messages, signal));

/**
 * Returns the messages in their current state. If some show as failed but may have arrived, polls first with
 * `fetchMessages`. Only polling can find their hash or server id, without which they can't be deleted.
 */
async function findUnconfirmed(
  messages: MessageModel[],
  fetchMessages: () => Promise<void>,
): Promise<MessageModel[]> {
  if (!messages.some(mayHaveArrived)) return messages;
  await fetchMessages();
  return StoredMessages.getMessagesById(messages.map(({ id }) => id));
}

/** Returns true for a message that was sent, but never confirmed by a node or server. */
function mayHaveArrived(message: MessageModel): boolean {
  const isConfirmed = message.getMessageHash() || message.get('serverId');
  return !isConfirmed && message.getSignedAt() !== undefined;
}

async function fetchPosts(serverUrl: string): Promise<void> {
  const hasAnswered = await getOpenGroupManager().pollers.get(serverUrl)?.compactPoll();
  if (!hasAnswered) throw new Error('the community could not be polled');
  await waitForReceiving();
}

function deleteHere(
  conversation: ConversationModel,
  messages: MessageModel[],
  deletionType: 'complete' | 'markDeletedGlobally',
): Promise<void> {
  return deleteOrMarkAsDeletedMessages({
    conversation,
    messages,
    deletionType,
    actionContextIsUI: true,
  });
}

/**
 * Builds a request for each message to delete it. Each request has its own date, since two with the same date
 * would count as duplicates.
 */
function getUnsendMessagesObjects1o1(messages: MessageModel[]): UnsendMessage[] {
  const now = NetworkTime.now();
  return messages.flatMap((message, index) => {
    const referencedMessageTimestamp = message.getSentAt();
    const author = message.getSource();
    if (!referencedMessageTimestamp || !author) {
      log.error('cannot find timestamp - aborting unsend request');
      return [];
    }
    return new UnsendMessage({
      referencedMessageTimestamp,
      author,
      createAtNetworkTimestamp: now + index,
      dbMessageIdentifier: uuidV4(),
    });
  });
}

const tellOurDevices = (requests: UnsendMessage[]) =>
  queueAll(requests, message =>
    MessageQueue.use().sendSyncMessage({ message, namespace: Default }),
  );

/** Queues all requests. Resolves once they are stored, and rejects if one can't be stored. */
async function queueAll(
  requests: UnsendMessage[],
  queue: (message: UnsendMessage) => Promise<void>,
): Promise<void> {
  await Promise.all(requests.map(queue));
}
