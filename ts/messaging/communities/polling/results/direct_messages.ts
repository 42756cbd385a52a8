/** Handles direct messages ("letters") between members of a community server, which stores them for both. */
import max from 'lodash/max.js';
import uniqBy from 'lodash/uniqBy.js';
import { Data } from '../../../../data/data';
import { getSodiumRenderer } from '../../../../identity';
import { NetworkTime } from '../../../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../../../shared/community_records';
import { PubKey } from '../../../../shared/pub_key';
import { DURATION } from '../../../../util/constants';
import { log } from '../../../../util/logger';
import { longOrNumberToNumber } from '../../../../util/long_or_number_to_number';
import { ContactsWrapperActions } from '../../../../webworker/wrappers/contacts';
import type { ConversationModel } from '../../../conversations/conversation';
import { learnAccount } from '../../../conversations/merge_chats';
import { ConvoHub } from '../../../conversations/registry';
import { createSwarmMessageSentFromUs } from '../../../messages/create_message';
import { readPastTime, wasDeletedSince } from '../../../receiving/content/drop_rules';
import { innerHandleSwarmContentMessage } from '../../../receiving/content/handle_content';
import { handleOutboxMessageModel } from '../../../receiving/data_messages/handle_data_message';
import { runAfterReceiving } from '../../../receiving/receiving_work';
import { noteUnstored } from '../../../receiving/store_message/unstored';
import {
  findCachedBlindedMatchOrLookItUp,
  tryMatchBlindWithStandardKey,
} from '../../blinded_matches';
import { wasPostedAndRemovedHere } from '../../posted_here';
import { OpenGroupData } from '../../rooms';
import { findMissing } from './attempts';
import { type Letter, type OpenedLetter, openLetters } from './open_letter';
import { isServerId, isServerTime } from './posts';

/** How long we store which messages were handled. Servers delete the messages earlier. */
const REMEMBERED_FOR = 30 * DURATION.DAYS;

/** Stores new direct messages. If one can't be stored, the next poll starts with it again. */
export async function handleInboxOutboxMessages(
  body: unknown,
  serverUrl: string,
  isOutbox: boolean,
): Promise<void> {
  const [room] = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  if (!Array.isArray(body) || !room) return;
  // Count unreadable rows as handled. Otherwise each poll might return the same unreadable rows.
  const newest = max(body.map(item => item?.id).filter(isServerId));
  if (newest === undefined) return;
  const letters = body.filter(isLetter).sort((a, b) => a.id - b.id);
  const cursor = isOutbox ? 'lastOutboxIdFetched' : 'lastInboxIdFetched';
  const place = `${serverUrl} ${cursor}`;
  const { serverPublicKey } = room;
  const { opened, unopened } = await openLetters(letters, { serverPublicKey, isOutbox, place });
  const fresh = await dropHandled(opened);
  for (const letter of fresh) {
    try {
      await (isOutbox ? handleSent : handleReceived)(letter, room);
    } catch (error) {
      log.warn('could not handle a direct message from a community member:', error);
      noteUnstored(letter.envelope);
    }
  }
  runAfterReceiving(async () => {
    const envelopes = fresh.map(({ envelope }) => envelope);
    const missing = await findMissing(envelopes, place);
    await noteHandled(
      fresh.filter(({ id }) => !missing.includes(id)),
      serverUrl,
    );
    const handledTo = Math.min(newest, ...[...missing, ...unopened].map(id => id - 1));
    const rooms = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
    await OpenGroupData.changeRooms(
      rooms.map(({ conversationId }) => conversationId),
      ({ [cursor]: before = 0 }) => ({ [cursor]: Math.max(before, handledTo) }),
    );
  });
}

function isLetter(item: Letter | null): item is Letter {
  return (
    isServerId(item?.id) &&
    isServerTime(item.posted_at) &&
    typeof item.message === 'string' &&
    [item.sender, item.recipient].every(id => PubKey.validate(id) && PubKey.isBlinded(id))
  );
}

/**
 * Leaves out messages that this device has handled before, because the user may have deleted them since. They
 * may arrive again, for example after we have joined the community again.
 */
async function dropHandled(letters: OpenedLetter[]): Promise<OpenedLetter[]> {
  const known = new Set(await Data.getSeenMessagesByHashList(letters.map(getMark)));
  return uniqBy(letters, getMark).filter(letter => !known.has(getMark(letter)));
}

async function noteHandled(letters: OpenedLetter[], conversationId: string): Promise<void> {
  const expiresAt = NetworkTime.now() + REMEMBERED_FOR;
  await Data.saveSeenMessageHashes(
    letters.map(letter => ({ hash: getMark(letter), expiresAt, conversationId })),
  );
}

/**
 * Returns a text that identifies the message. It stays the same if the message is sent again, because the
 * signed time stays the same.
 */
const getMark = ({ sender, recipient, posted_at, content: { sigTimestamp } }: OpenedLetter) =>
  `${sender} ${recipient} ${longOrNumberToNumber(sigTimestamp ?? 0) || posted_at}`;

/** Stores a message that we have sent, from this device or another one. */
async function handleSent(
  { recipient, content, envelope }: OpenedLetter,
  { serverPublicKey, conversationId: origin }: OpenGroupV2Room,
): Promise<void> {
  if (!content.dataMessage) return;
  const storedAt = envelope.getStoredTimeMs();
  const convo = await findChat(recipient, serverPublicKey, storedAt);
  if (!convo || (await wasDeletedSince(convo.id, storedAt, true))) return;
  // Ignore a message that was deleted on this device. Otherwise, `setIsApproved` would make its receiver a
  // contact again, although the user may have deleted the chat.
  const signedAt = longOrNumberToNumber(content.sigTimestamp ?? 0);
  if (await wasPostedAndRemovedHere(convo, signedAt)) return;
  const message = createSwarmMessageSentFromUs({
    conversationId: convo.id,
    messageHash: '',
    sentAt: envelope.sentAtMs,
    orderTime: envelope.getOrderTimeMs(),
  });
  await convo.setIsApproved(true);
  if (convo.hasOrigin()) await convo.setOriginConversationID(origin);
  handleOutboxMessageModel(message, content.dataMessage, convo, envelope);
}

/**
 * Returns the chat with the member who has this blinded id. If it was merged into the chat with the member's
 * account, returns that one. Returns undefined if that contact was deleted after `sentAt`.
 */
async function findChat(
  blindedId: string,
  serverPublicKey: string,
  sentAt: number,
): Promise<ConversationModel | undefined> {
  const chat = ConvoHub.use().get(blindedId);
  if (chat?.isActive() && !chat.isHidden()) return chat;
  const sodium = await getSodiumRenderer();
  const accountId = await findCachedBlindedMatchOrLookItUp(blindedId, serverPublicKey, sodium);
  if (accountId) return ConvoHub.use().getOrCreateAndWait(accountId, 'private');
  // This device was off or is new. The member may have answered from their account since, and another device may
  // have deleted them after that.
  const isTheirs = ({ id }: { id: string }) =>
    tryMatchBlindWithStandardKey(id, blindedId, serverPublicKey, sodium);
  const deleted = (await ContactsWrapperActions.getDeleted()).filter(
    ({ deletedAtSeconds }) => readPastTime(deletedAtSeconds) > sentAt,
  );
  if (deleted.some(isTheirs)) return undefined;
  const answered = ConvoHub.use()
    .getConversations()
    .filter(convo => convo.didApproveMe() && (convo.getActiveAt() ?? 0) > sentAt)
    .find(convo => PubKey.is05Pubkey(convo.id) && isTheirs(convo));
  if (!answered) return ConvoHub.use().getOrCreateAndWait(blindedId, 'private');
  await learnAccount({ blindedId, serverPublicKey, realVessaId: answered.id });
  return answered;
}

async function handleReceived(
  { sender: blindedId, envelope }: OpenedLetter,
  { serverPublicKey }: OpenGroupV2Room,
): Promise<void> {
  const { source: realVessaId } = envelope;
  const sodium = await getSodiumRenderer();
  if (tryMatchBlindWithStandardKey(realVessaId, blindedId, serverPublicKey, sodium)) {
    const provedAt = envelope.getStoredTimeMs();
    await learnAccount({ blindedId, serverPublicKey, realVessaId }, provedAt);
  } else {
    log.warn('the blinded id of a direct message does not belong to its sender');
  }
  await innerHandleSwarmContentMessage({ decodedEnvelope: envelope });
}
