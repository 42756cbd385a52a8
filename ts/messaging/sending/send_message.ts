/** Stores what the user has written as a message, uploads its files and passes it to the `MessageQueue`. */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { isNetworkOnline } from '../../network/onions/network_status';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import type { AttachmentType } from '../../shared/attachment_records';
import { roomHasBlindEnabled } from '../../shared/config_records';
import { listen } from '../../shared/events';
import type { LinkPreviewEntry, MessageQuote } from '../../shared/message_records';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { JobQueues } from '../../util/job_queue';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { uuidV4 } from '../../util/uuid';
import { handleAcceptConversationRequestWithoutConfirm } from '../conversations/accept_request';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import type { ConversationModel } from '../conversations/conversation';
import { clearTypingTimers } from '../conversations/typing';
import { changeToDisappearingMessageType } from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { pushQuotedMessageToStoreIfNeeded } from '../messages/push_quoted_message';
import { Reactions } from '../reactions/reactions';
import { changeSentAt } from './change_sent_at';
import {
  ClosedGroupV2VisibleMessage,
  OpenGroupVisibleMessage,
  type ReactionRecord,
  VisibleMessage,
  type VisibleMessageParams,
} from './content/visible_messages';
import { prepareBlindedMessageRequest } from './prepare_blinded_request';
import { MessageQueue } from './queue/message_queue';
import { saveFailure } from './save_result';
import {
  findFirstTime,
  findRoom,
  saveIfWanted,
  type UploadedMessage,
  uploadData,
} from './upload_files';

const { VOICE_MESSAGE } = PellamService.AttachmentPointer.Flags;
const { Default } = SnodeNamespaces;

/**
 * Writing to a contact accepts their request. The notice about that is dated this much earlier than the
 * message, so that it is shown above it.
 */
const APPROVAL_LEAD_MS = 100;

class SendMessageNetworkError extends Error {
  override name = 'SendMessageNetworkError';
  override message = 'Network is not available';
}

export interface OutgoingMessageRequest {
  body: string;
  /** Files that are already stored. */
  attachments?: AttachmentType[];
  quote?: MessageQuote;
  preview?: LinkPreviewEntry[];
  communityInvitation?: { url: string; name: string };
}

/**
 * Sends what the user has written. Resolves when the message is stored and queued. Whether it was sent shows
 * later in its status.
 */
export function sendMessage(
  convo: ConversationModel,
  request: OutgoingMessageRequest,
): Promise<void> {
  return finishBeforeClosing(storeAndQueue(convo, request));
}

async function storeAndQueue(
  convo: ConversationModel,
  request: OutgoingMessageRequest,
): Promise<void> {
  clearTypingTimers(convo);
  // A message that waits for the network keeps this time, and receivers ignore a second message of ours with
  // the same time. So make it unique now.
  const now = takeSendTime();
  const message = await addSingleOutgoingMessage(convo, buildAttributes(convo, request, now));
  // The message is stored, so send it even if a later step fails. If this function rejected, the text would
  // return to the composer, and the user would send it twice.
  await showAsNewest(convo, message, now).catch(error => {
    log.warn(`the conversation of ${message.idForLogging()} was not saved:`, error);
  });
  queueMessage(convo, message);
}

async function showAsNewest(
  convo: ConversationModel,
  message: MessageModel,
  now: number,
): Promise<void> {
  const quote = message.getQuotedMessage();
  if (quote) await pushQuotedMessageToStoreIfNeeded({ id: quote.timestamp, author: quote.author });
  convo.setLastMessage(message.getNotificationText());
  convo.setLastMessageStatus('sending');
  convo.setActiveAt(now);
  // Show the chat in the list again, even if the message waits for the network.
  await convo.unhideIfNeeded(false);
  await convo.commit();
}

/**
 * One queue for each conversation, so that a text does not overtake an earlier message whose file is still
 * being uploaded. `MessageQueue` can't prevent that: it gets messages only after the upload.
 */
const sendingQueues = new JobQueues();
/** After this time, later texts no longer wait for an upload: the file is large, or the file server hangs. */
const LONGEST_UPLOAD = 20 * DURATION.SECONDS;
/** Later posts wait longer, since a community server that hangs would not accept them either. */
const LONGEST_POST = 3 * DURATION.MINUTES;

// Two chats with the same person have become one. Messages that were written before that are sent first.
listen('chatMerged', ({ from, to }) => {
  void sendingQueues.of(to).add(() => sendingQueues.of(from).add(() => {}));
});

/**
 * Runs the job after the earlier ones of this conversation. Received messages are stored in another queue, so
 * that they don't wait for uploads.
 */
export function queueSendingJob(
  convo: ConversationModel,
  job: () => Promise<void>,
  hasFiles = false,
): Promise<void> {
  const longestTurn = isForCommunity(convo) ? LONGEST_POST : LONGEST_UPLOAD;
  // For files, this time begins now. Otherwise a text behind several files would wait this long for each.
  const endOfUpload = hasFiles ? sleepFor(longestTurn) : undefined;
  return sendingQueues
    .of(convo.id)
    .add(() => Promise.race([job(), endOfUpload ?? sleepFor(longestTurn)]));
}

/** Sends a stored message after the earlier ones of its conversation. */
export function queueMessage(convo: ConversationModel, message: MessageModel): void {
  const hasFiles = Boolean(message.getAttachments()?.length);
  queueSendingJob(convo, () => sendMessageJob(convo, message), hasFiles).catch(error => {
    log.warn(`the result of sending ${message.idForLogging()} was not saved:`, error);
  });
}

/** Returns true if the messages of this conversation are posted to a community server. */
const isForCommunity = (convo: ConversationModel) =>
  convo.isOpenGroupV2() || convo.isPrivateAndBlinded();

/** Sends the message or, if `reaction` is set, only a reaction to it. */
export async function sendMessageJob(
  convo: ConversationModel,
  message: MessageModel,
  reaction?: ReactionRecord,
): Promise<void> {
  try {
    if (!reaction && !isNetworkOnline()) throw new SendMessageNetworkError();
    // Community servers refuse messages that were signed with a wrong time, so find out the time of the
    // network first.
    if (isForCommunity(convo) && !NetworkTime.isKnown()) await askForNetworkTime();
    const content: Content | undefined = reaction
      ? { body: '', reaction }
      : await uploadData(message);
    // The message was deleted during the upload.
    if (!content) return;
    const post = reaction
      ? await buildAndQueue(convo, message, content)
      : await convo.queueJob(() => queueUploaded(convo, message, content));
    // Not in the conversation's queue, in which received messages would wait until the server answers.
    await post?.();
  } catch (error) {
    if (reaction) {
      log.warn(`Reaction job failed id:${reaction.id} error:`, error);
      return;
    }
    await saveFailure(message, error);
  }
}

async function queueUploaded(
  convo: ConversationModel,
  message: MessageModel,
  content: Content,
): Promise<Post | undefined> {
  // The message may have been deleted, or moved to another chat, during the upload.
  if (!(await saveIfWanted(message))) return undefined;
  const chat = message.getConversation();
  if (chat && chat.id !== convo.id) {
    // This chat has been merged into another one with the same person, so send the message there.
    return () => sendMessageJob(chat, message);
  }
  if (!message.getSentAt()) throw new Error('sendMessageJob() sent_at must be set.');
  return buildAndQueue(convo, message, content);
}

async function buildAndQueue(
  convo: ConversationModel,
  message: MessageModel,
  content: Content,
): Promise<Post | undefined> {
  await convo.unhideIfNeeded();
  const params = await buildMessage(convo, message, content);
  return passToQueue(convo, params, content.fileIdsToLink ?? []);
}

function buildAttributes(
  convo: ConversationModel,
  { body, quote, preview, attachments, communityInvitation }: OutgoingMessageRequest,
  now: number,
) {
  const expireTimer = convo.getExpireTimer() ?? 0;
  return {
    body,
    quote: quote?.author ? quote : undefined,
    preview,
    attachments: attachments?.map(attachment =>
      attachment.isVoiceMessage ? { ...attachment, flags: VOICE_MESSAGE } : attachment,
    ),
    groupInvitation: communityInvitation,
    sent_at: now,
    ...(convo.isOpenGroupV2() && { serverTimestamp: now }),
    expirationType: changeToDisappearingMessageType(convo, expireTimer, convo.getExpirationMode()),
    expireTimer,
  };
}

type Content = Partial<UploadedMessage> & { reaction?: ReactionRecord };
/**
 * Posts a message to a community server, or sends it to the chat to which it has moved. Resolves when the server
 * has answered or failed.
 */
type Post = () => Promise<void>;

/** Builds the message to send, using the stored message and its uploaded files. */
async function buildMessage(
  convo: ConversationModel,
  message: MessageModel,
  { fileIdsToLink: _, preview, reaction, ...others }: Content,
): Promise<VisibleMessageParams> {
  const now = takeSendTime();
  const isPost = !reaction && isForCommunity(convo);
  return {
    ...others,
    reaction,
    preview: preview ? [preview] : [],
    // A reaction has no stored message of its own.
    dbMessageIdentifier: reaction ? uuidV4() : message.id,
    createAtNetworkTimestamp: reaction ? now : await settleTime(message, now, isPost),
    userProfile: await UserUtils.getOurProfile(),
    expirationType: message.getExpirationType(),
    expireTimer: message.getExpireTimerSeconds(),
    communityInvitation:
      convo.isPrivate() && !reaction ? message.getCommunityInvitation() : undefined,
  };
}

let lastSendTime = 0;

/**
 * Returns a unique time. Receivers identify a message by its author and time, and would ignore a second
 * message of ours with the same time.
 */
function takeSendTime(): number {
  const now = NetworkTime.now();
  // If the last time is more than a second ahead of the clock, the clock was set back. Then use its new time.
  const isTaken = now <= lastSendTime && now > lastSendTime - DURATION.SECONDS;
  lastSendTime = isTaken ? lastSendTime + 1 : now;
  return lastSendTime;
}

/** Saves the time before the message is sent, so that reactions can already refer to it. */
async function settleTime(message: MessageModel, now: number, isPost: boolean): Promise<number> {
  const known = findFirstTime(message);
  if (known) return known;
  // The `sent_at` of a post is set by the server.
  if (isPost) message.set({ signedAt: now });
  else changeSentAt(message, now);
  await message.commit();
  return now;
}

/**
 * Builds the message for its kind of conversation, and passes it to the `MessageQueue`. For a message to a
 * community server, which is not persisted, returns the function that posts it.
 */
async function passToQueue(
  convo: ConversationModel,
  params: VisibleMessageParams,
  filesToLink: string[],
): Promise<Post | undefined> {
  if (convo.isPrivateAndBlinded()) return prepareBlindedMessageRequest(convo, params);
  await handleAcceptConversationRequestWithoutConfirm({
    convoId: convo.id,
    approvalMessageTimestamp: params.createAtNetworkTimestamp - APPROVAL_LEAD_MS,
  });
  const queue = MessageQueue.use();
  const room = findRoom(convo.id);
  if (room) {
    const blinded = roomHasBlindEnabled(room);
    const message = new OpenGroupVisibleMessage(params);
    return () => queue.sendToOpenGroupV2({ message, roomInfos: room, blinded, filesToLink });
  }
  if (convo.isMe()) {
    await applyReaction(convo, params);
    await queueForOurDevices(convo, params);
  } else if (convo.isPrivate()) {
    // `MessageSentHandler` copies messages to our other devices, but not reactions. Queue both at once, so that a
    // crash in between can't lose the copy.
    await Promise.all([
      queue.sendToPubKey(PubKey.cast(convo.id), new VisibleMessage(params), Default),
      params.reaction && queueForOurDevices(convo, params),
    ]);
    await applyReaction(convo, params);
  } else if (convo.isClosedGroupV2()) {
    await sendMessageToGroupV2(convo, params);
    await applyReaction(convo, params);
  } else if (!convo.isClosedGroup()) {
    throw new TypeError(`Invalid conversation type: '${convo.get('type')}'`);
  }
  return undefined;
}

async function sendMessageToGroupV2(
  { id: destination }: ConversationModel,
  chatMessageParams: VisibleMessageParams,
): Promise<void> {
  const message = new ClosedGroupV2VisibleMessage({ chatMessageParams, destination });
  await MessageQueue.use().sendToGroupV2({ message });
}

async function queueForOurDevices(
  { id: syncTarget }: ConversationModel,
  params: VisibleMessageParams,
): Promise<void> {
  const message = new VisibleMessage({ ...params, syncTarget });
  await MessageQueue.use().sendSyncMessage({ message, namespace: Default });
}

async function applyReaction(
  { id: conversationId }: ConversationModel,
  { reaction, createAtNetworkTimestamp: sentAt }: VisibleMessageParams,
): Promise<void> {
  if (!reaction) return;
  const sender = UserUtils.getOurPubKeyStrFromCache();
  await Reactions.handleMessageReaction({ reaction, sender, sentAt, conversationId });
}
