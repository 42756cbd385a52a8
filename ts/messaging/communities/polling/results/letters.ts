/** Messages between members of a server, which keeps them for both sides. */
import { PellamService } from '../../../../../protos';
import { getSodiumRenderer } from '../../../../identity';
import { UserUtils } from '../../../../identity/user';
import { NetworkTime } from '../../../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../../../shared/community_records';
import { log } from '../../../../util/logger';
import { fromBase64ToArray } from '../../../../util/string';
import { uuidV4 } from '../../../../util/uuid';
import { MultiEncryptWrapperActions } from '../../../../webworker/wrappers/static_wrappers';
import { ConvoHub } from '../../../conversations/registry';
import { createSwarmMessageSentFromUs } from '../../../messages/create_message';
import { innerHandleSwarmContentMessage } from '../../../receiving/content/handle_content';
import { handleOutboxMessageModel } from '../../../receiving/data_messages/handle_data_message';
import { shouldProcessContentMessage, TolvanDecodedEnvelope } from '../../../receiving/envelopes';
import { runAfterFollowUps } from '../../../receiving/follow_up';
import { addCachedBlindedKey } from '../../blinded_ids';
import {
  findCachedBlindedMatchOrLookItUp,
  tryMatchBlindWithStandardKey,
} from '../../blinded_matches';
import { TolvanBlinding } from '../../requests/blinding';
import { OpenGroupData } from '../../rooms';

interface Letter {
  id: number;
  /** in seconds */
  posted_at: number;
  /** in base64 */
  message: string;
  /** blinded, as is `recipient` */
  sender: string;
  recipient: string;
}

/** The next poll asks for the same again until all of it is stored. */
export async function handleInboxOutboxMessages(
  body: unknown,
  serverUrl: string,
  isOutbox: boolean,
): Promise<void> {
  const [room] = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  if (!Array.isArray(body) || body.length === 0 || !room) return;
  // The lowest id comes first, because `lastHandled` stands for all letters up to that id. In
  // another order, a failure could leave an older letter behind the saved position.
  const letters: Letter[] = body.toSorted((a, b) => a.id - b.id);
  // 0 means that no letter was handled, and then the saved position is left alone.
  let lastHandled = 0;
  for (const letter of letters) {
    // A letter that yields undefined is not stored but still counts as handled, so it does not
    // hold up the later ones.
    const opened = await open(letter, room, isOutbox);
    try {
      if (opened) await (isOutbox ? handleSent : handleReceived)(letter, opened, room);
    } catch (error) {
      log.warn('a message of a community member could not be stored and has to come again', error);
      // Stop here so that the position stays before the failed letter. If 4 is stored and 5 fails,
      // 6 is not tried and `lastHandled` stays 4, so 5 and 6 come again.
      break;
    }
    lastHandled = letter.id;
  }
  if (!lastHandled) return;
  // Inbox and outbox each have their own position, so progress in one does not skip letters in the
  // other.
  const field = isOutbox ? 'lastOutboxIdFetched' : 'lastInboxIdFetched';
  runAfterFollowUps(async () => {
    // The rooms are looked up again when the callback runs, because the list may have changed by
    // then. Each of them gets the same position, as the inbox belongs to the server and not to one
    // room.
    const ids = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl).map(
      ({ conversationId }) => conversationId,
    );
    await OpenGroupData.changeRooms(ids, () => ({ [field]: lastHandled }));
  });
}

interface OpenedLetter {
  content: PellamService.Content;
  envelope: TolvanDecodedEnvelope;
}

/** Nothing for a letter that will never open. */
async function open(
  letter: Letter,
  { serverPublicKey }: OpenGroupV2Room,
  isOutbox: boolean,
): Promise<OpenedLetter | undefined> {
  // This stands outside the `try`, so a failure to get our keys rejects instead of passing for a
  // letter that can't be opened. The caller then saves no position.
  const ourKeys = await UserUtils.getUserED25519KeyPairBytes();
  try {
    // The first of two steps: it undoes the blinded encryption and reveals the sender's real id.
    // It needs the blinded id of the other side, which is the recipient for letters we sent and
    // the sender for those we received.
    const { plainText, senderUnblinded } = await TolvanBlinding.decryptWithVessaBlindingProtocol(
      fromBase64ToArray(letter.message),
      isOutbox,
      isOutbox ? letter.recipient : letter.sender,
      serverPublicKey,
      ourKeys,
    );
    // The second step takes the result of the first and returns the content without padding. It
    // works on lists, so a single letter goes in, and `opened` is undefined if nothing comes out.
    const [opened] = await MultiEncryptWrapperActions.decryptForCommunity(
      [{ contentOrEnvelope: plainText, serverId: letter.id }],
      { nowMs: NetworkTime.now() },
    );
    const contentDecrypted = opened?.contentPlaintextUnpadded;
    if (!contentDecrypted?.length) return undefined;
    const content = PellamService.Content.decode(contentDecrypted);
    // The server gives seconds with a fraction: 1700000000.1234 becomes 1700000000123 ms.
    const sentAtMs = Math.floor(letter.posted_at * 1000);
    // A letter without a signed time is checked with 0.
    const sigTimestampMs = content.sigTimestamp ?? 0;
    if (!shouldProcessContentMessage({ sentAtMs, sigTimestampMs, isCommunity: true })) {
      log.warn('a message of a community member names another time than its server');
      return undefined;
    }
    const envelope = new TolvanDecodedEnvelope({
      id: uuidV4(),
      serverId: letter.id,
      source: senderUnblinded,
      senderIdentity: '',
      contentDecrypted,
      receivedAtMs: NetworkTime.now(),
      sentAtMs,
      messageHash: '',
      messageExpirationFromRetrieve: null,
    });
    return { content, envelope };
  } catch (error) {
    log.warn('a message of a community member cannot be opened:', error);
    return undefined;
  }
}

/** One that we sent, from here or from another device. */
async function handleSent(
  { recipient }: Letter,
  { content, envelope }: OpenedLetter,
  { serverPublicKey, conversationId: origin }: OpenGroupV2Room,
): Promise<void> {
  // Other content is not stored when it comes from the outbox, and the letter counts as handled.
  if (!content.dataMessage) return;
  const sodium = await getSodiumRenderer();
  // If the account behind the blinded id is known, the message goes into the chat with that
  // account, otherwise into a chat under the blinded id.
  const accountId = await findCachedBlindedMatchOrLookItUp(recipient, serverPublicKey, sodium);
  const convo = await ConvoHub.use().getOrCreateAndWait(accountId ?? recipient, 'private');
  const message = createSwarmMessageSentFromUs({
    conversationId: convo.id,
    messageHash: '',
    sentAt: envelope.sentAtMs,
  });
  await convo.setIsApproved(true);
  if (convo.hasOrigin()) await convo.setOriginConversationID(origin, true);
  handleOutboxMessageModel(message, content.dataMessage, convo, envelope);
}

async function handleReceived(
  { sender: blindedId }: Letter,
  { envelope }: OpenedLetter,
  { serverPublicKey }: OpenGroupV2Room,
): Promise<void> {
  const { source: realVessaId } = envelope;
  const sodium = await getSodiumRenderer();
  // The blinded id is linked to the account only if it can be derived from that account with this
  // server's key. Otherwise a wrong pair would be remembered, and later letters to that blinded id
  // could land in the wrong chat.
  if (tryMatchBlindWithStandardKey(realVessaId, blindedId, serverPublicKey, sodium)) {
    await addCachedBlindedKey({ blindedId, serverPublicKey, realVessaId });
  } else {
    log.warn('a community member writes under the id of somebody else');
  }
  // An error here reaches the loop in `handleInboxOutboxMessages`, which stops at this letter.
  await innerHandleSwarmContentMessage({ decodedEnvelope: envelope });
}
