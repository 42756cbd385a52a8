/** Handles the result of a poll for one room: posts, deletions and reactions. */
import difference from 'lodash/difference.js';
import isEmpty from 'lodash/isEmpty.js';
import { PellamService } from '../../../../../protos';
import { Data } from '../../../../data/data';
import { UserUtils } from '../../../../identity/user';
import { NetworkTime } from '../../../../network/storage/network_time';
import { tell } from '../../../../shared/events';
import { log } from '../../../../util/logger';
import { fromBase64ToArray } from '../../../../util/string';
import { uuidV4 } from '../../../../util/uuid';
import { MultiEncryptWrapperActions } from '../../../../webworker/wrappers/static_wrappers';
import type { ConversationModel } from '../../../conversations/conversation';
import { ConvoHub } from '../../../conversations/registry';
import { destroyMessagesAndUpdateRedux } from '../../../disappearing/destroy_messages';
import type { CommunityReactions } from '../../../reactions/community_reactions';
import { handleOpenGroupMessage } from '../../../receiving/community_messages';
import { TolvanDecodedEnvelope } from '../../../receiving/envelopes';
import { trackReceiving } from '../../../receiving/receiving_work';
import { noteUnstored } from '../../../receiving/store_message/unstored';
import type { OpenGroupRequestCommonType } from '../../addresses';
import { isUsAnyTolvanFromCache } from '../../blinded_ids';
import { deleteCopies, deleteRemainingCopies } from '../../delete_copies';
import { lookForContacts } from '../../find_contacts';
import { processMessagesUsingCache } from '../../reactions/mutation_cache';
import { hasArrived } from '../../reactions/post_reaction';
import { OpenGroupData } from '../../rooms';
import { findMissing } from './attempts';
import {
  filterDuplicatesFromDbAndIncomingV4,
  filterOutMessagesInvalidSignature,
  type PolledRow,
  type Post,
  readPosts,
  readRows,
} from './posts';
import { dropRepeats } from './repeats';
import { getTolvanConvoOrReturnEarly } from './tolvan_convo';

/**
 * Posts are identified by the first characters of their signature, which stays the same if a post is sent
 * again.
 */
const MARK_LENGTH = 20;

/** Stores new posts, deletions and reactions. If a post can't be stored, the next poll fetches it again. */
export async function handleMessagesResponseV4(
  body: unknown,
  serverUrl: string,
  { roomId, sinceSeqNo }: { roomId: string; sinceSeqNo?: number },
): Promise<void> {
  const convo = getTolvanConvoOrReturnEarly(serverUrl, roomId);
  const room = convo && OpenGroupData.getV2OpenGroupRoom(convo.id);
  if (!room || !Array.isArray(body)) {
    log.warn(`the messages of the room ${roomId} can't be read`);
    return;
  }
  trackReceiving(deleteRemainingCopies(room));
  const { maxMessageFetchedSeqNo: newest = -1, newestPostAt = 0 } = room;
  // During the request, the user has left the room and joined it again. Ignore the response, which contains
  // only newer posts. The next poll fetches all.
  if (sinceSeqNo !== undefined && newest < 0) return;
  if (body.length === 0) {
    if (sinceSeqNo === undefined) await fetchAllChanges(convo.id);
    else if (sinceSeqNo < newest) await startAgain(convo.id, serverUrl);
    return;
  }
  // The first poll also returns the last change that we have already handled. Skip its post, since the user may
  // have deleted it. Don't skip its reactions, which may be newer than the post.
  const isKnown = ({ seqno = 0 }: PolledRow) =>
    sinceSeqNo !== undefined && seqno > 0 && seqno <= newest;
  const rows = readRows(body).map(row => (isKnown(row) ? { ...row, data: null } : row));
  if (rows.length === 0) return;
  // If the room is fetched again from the beginning, skip the posts that were handled before, since the user
  // may have deleted them.
  const posts = readPosts(rows).filter(
    ({ serverTimestamp }) => newest > 0 || serverTimestamp > newestPostAt,
  );
  const signed = await filterOutMessagesInvalidSignature(posts);
  lookForContacts(
    convo.id,
    signed.map(({ sender }) => sender),
  );
  const getMark = ({ signature }: Post) => signature.slice(0, MARK_LENGTH);
  const { fresh, marks: recentPosts } = dropRepeats(signed, getMark, room.recentPosts);
  const ownCopies = difference(signed, fresh).filter(({ sender }) =>
    isUsAnyTolvanFromCache(sender),
  );
  trackReceiving(
    deleteCopies(
      room,
      ownCopies.map(({ id }) => id),
    ),
  );
  const envelopes = await storePosts(await filterDuplicatesFromDbAndIncomingV4(fresh), {
    serverUrl,
    roomId,
  });

  const finish = async () => {
    if (ConvoHub.use().get(convo.id) !== convo) return;
    const missing = await findMissing(envelopes, convo.id);
    const maxMessageFetchedSeqNo = findCursor(rows, missing) ?? room.maxMessageFetchedSeqNo;
    const firstMissing = Math.min(...missing);
    const handled = posts.filter(({ id }) => id < firstMissing);
    await handleTolvanV3DeletedMessages(convo, rows);
    const reactedTo = rows.filter(tellsOfReactions);
    for (const row of reactedTo) {
      await processMessagesUsingCache(serverUrl, roomId, row).catch(error => {
        log.warn(`the reactions on post ${row.id} of ${roomId} cannot be read:`, error);
      });
    }
    await OpenGroupData.changeRooms([convo.id], ({ unansweredReactions }) => ({
      maxMessageFetchedSeqNo,
      newestPostAt: Math.max(newestPostAt, ...handled.map(post => post.serverTimestamp)),
      recentPosts,
      unansweredReactions: unansweredReactions?.filter(
        change => !reactedTo.some(row => hasArrived(change, row)),
      ),
    }));
    if (room.maxMessageFetchedSeqNo === undefined) {
      tell('firstMessagesLoaded', convo.id);
    }
  };
  trackReceiving(convo.queueJob(finish));
}

/**
 * Makes the next poll of an empty room fetch all its changes, not only its posts. Otherwise, we would never learn
 * that another device has deleted the post that we write first.
 */
const fetchAllChanges = (conversationId: string) =>
  OpenGroupData.changeRooms([conversationId], ({ maxMessageFetchedSeqNo = 0 }) => ({
    maxMessageFetchedSeqNo,
  }));

/**
 * Makes the next poll fetch the room and our direct messages from the beginning. Call it if the server no
 * longer has the last change that we have received. Otherwise we could miss new posts: after a loss of data,
 * the server may give them numbers that we have already passed.
 */
async function startAgain(conversationId: string, serverUrl: string): Promise<void> {
  log.warn(`the server of ${conversationId} has deleted or lost messages`);
  const rooms = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  await OpenGroupData.changeRooms(
    rooms.map(room => room.conversationId),
    room => ({
      lastInboxIdFetched: undefined,
      lastOutboxIdFetched: undefined,
      ...(room.conversationId === conversationId && {
        maxMessageFetchedSeqNo: undefined,
        recentPosts: undefined,
      }),
    }),
  );
}

/**
 * Returns the number of the last change that the next poll can skip: the newest one, or the one before the
 * first post that could not be stored.
 */
function findCursor(rows: PolledRow[], unstored: number[]): number | undefined {
  const getChange = ({ seqno }: PolledRow) => seqno ?? 0;
  const missing = rows.filter(({ id }) => unstored.includes(id)).map(getChange);
  const newest = rows.reduce((latest, row) => Math.max(latest, getChange(row)), 0);
  const cursor = Math.min(newest, ...missing.map(change => change - 1));
  return cursor > 0 ? cursor : undefined;
}

/** Stops showing these rooms as loading, because the poll has returned no new messages. */
export function noteQuietRooms(serverUrl: string, roomIds: string[]): void {
  for (const roomId of roomIds) {
    const conversationId = getTolvanConvoOrReturnEarly(serverUrl, roomId)?.id;
    if (conversationId) tell('firstMessagesLoaded', conversationId);
  }
}

/** Returns true if the row reports changed reactions. A new post without reactions reports none. */
function tellsOfReactions(row: PolledRow): row is PolledRow & { reactions: CommunityReactions } {
  return Boolean(row.reactions) && !(row.data && isEmpty(row.reactions));
}

/** Decodes and stores posts. Returns those that could be decoded. */
async function storePosts(
  posts: Post[],
  roomInfos: OpenGroupRequestCommonType,
): Promise<TolvanDecodedEnvelope[]> {
  if (posts.length === 0) return [];
  const opened = await MultiEncryptWrapperActions.decryptForCommunity(
    posts.map(({ id, data }) => ({ serverId: id, contentOrEnvelope: fromBase64ToArray(data) })),
    { nowMs: NetworkTime.now() },
  );
  const contents = new Map(
    opened.map(({ serverId, contentPlaintextUnpadded }) => [serverId, contentPlaintextUnpadded]),
  );
  const envelopes: TolvanDecodedEnvelope[] = [];
  for (const post of posts) {
    const content = contents.get(post.id);
    const decodedContent = content && decode(content);
    if (!decodedContent) continue;
    const decodedEnvelope = wrap(post, content);
    envelopes.push(decodedEnvelope);
    try {
      await handleOpenGroupMessage({ roomInfos, decodedContent, decodedEnvelope });
    } catch (error) {
      log.warn(`the post ${post.id} of the room ${roomInfos.roomId} is not stored:`, error);
      noteUnstored(decodedEnvelope);
    }
  }
  return envelopes;
}

function decode(content: Uint8Array): PellamService.Content | undefined {
  try {
    return PellamService.Content.decode(content);
  } catch (error) {
    log.warn('a post cannot be decoded:', error);
    return undefined;
  }
}

function wrap({ id, sender, serverTimestamp }: Post, contentDecrypted: Uint8Array) {
  // In every conversation, our own messages have our account id as their sender, not a blinded id.
  const source = isUsAnyTolvanFromCache(sender) ? UserUtils.getOurPubKeyStrFromCache() : sender;
  return new TolvanDecodedEnvelope({
    id: uuidV4(),
    serverId: id,
    source,
    senderIdentity: source,
    contentDecrypted,
    receivedAtMs: NetworkTime.now(),
    sentAtMs: serverTimestamp,
    messageHash: '',
    messageExpirationFromRetrieve: null,
  });
}

async function handleTolvanV3DeletedMessages(
  convo: ConversationModel,
  rows: PolledRow[],
): Promise<void> {
  const serverIds = rows.filter(({ deleted }) => deleted).map(({ id }) => id);
  if (serverIds.length === 0) return;
  const messageIds = await Data.getMessageIdsFromServerIds(serverIds, convo.id);
  await destroyMessagesAndUpdateRedux(
    messageIds.map(messageId => ({ conversationKey: convo.id, messageId })),
  );
}
