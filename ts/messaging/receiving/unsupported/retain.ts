/** Retains messages that only a newer version can read, and shows notices in their place in visible chats. */
import type { PellamService } from '../../../../protos';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { SwarmDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';
import { recordUnsupportedBannerTrigger } from './banner';
import { addPlaceholder, conversationForPlaceholder } from './placeholder';
import {
  afterSendExpiryFromContent,
  retainedExpiryMs,
  unknownTypePlacement,
} from './retention_rules';
import { currentUnsupportedMessageVersion } from './version';

export const UnsupportedMessages = { handleNewerFormatMessage, handleUnknownTypeMessage };

/**
 * Stores the raw bytes of a message whose envelope could not be read, so the row has no sender or
 * sent time and no notice appears in a chat. The user learns of it through the banner instead. The
 * current version is recorded as having tried, which fits the rule of one attempt per version.
 */
async function handleNewerFormatMessage(item: {
  swarmPublicKey: string;
  namespace: number;
  hash: string;
  rawData: Uint8Array;
  storedAtMs: number;
  expirationMs: number;
}): Promise<void> {
  const { hash, rawData, storedAtMs: serverTimestampMs, expirationMs: serverExpiryMs } = item;
  const now = NetworkTime.now();
  const isRetained = await UnsupportedMessageData.insertUnsupportedMessage({
    kind: 'newerFormat',
    swarm_public_key: item.swarmPublicKey,
    namespace: item.namespace,
    hash,
    sender: null,
    sent_timestamp_ms: null,
    server_timestamp_ms: serverTimestampMs,
    server_expiry_ms: serverExpiryMs,
    data: rawData,
    placeholder_message_id: null,
    expires_at_ms: retainedExpiryMs({
      afterSendExpiresAtMs: null,
      serverTimestampMs,
      serverExpiryMs,
    }),
    received_at_ms: now,
    last_attempt_version: currentUnsupportedMessageVersion(),
  });
  log.info(
    `UnsupportedMessages: newer format message ${hash} (${rawData.length} bytes), retained: ${isRetained}`,
  );
  // Skipped when the insert reports that nothing was retained, so a message that left no row does
  // not raise the banner.
  if (isRetained) await recordUnsupportedBannerTrigger('newerFormat', now);
}

/**
 * Stores the encrypted message first and queues its notice afterwards. In that order, a crash in
 * between costs the notice but not the message, which replay can still read later.
 */
async function handleUnknownTypeMessage(
  envelope: SwarmDecodedEnvelope,
  content: PellamService.Content,
): Promise<void> {
  const { swarmOrigin, messageHash: hash, sentAtMs, source, senderIdentity } = envelope;
  const { rawData, storedAtMs: serverTimestampMs } = swarmOrigin;
  const serverExpiryMs = envelope.messageExpirationFromRetrieve;
  const author = envelope.getAuthor();
  const isFromUs = UserUtils.isUsFromCache(author);
  // Our own message from another device belongs in the chat named by its `syncTarget`. Without a
  // 05 id there, the result is 'none' with a null `threadId`, and no chat can show a notice.
  const place = unknownTypePlacement({
    isGroupMessage: Boolean(senderIdentity) && PubKey.is03Pubkey(source),
    isFromUs,
    author,
    groupPk: source,
    syncTarget: content.dataMessage?.syncTarget,
  });
  const convo = conversationForPlaceholder(place.threadId);
  const now = NetworkTime.now();
  // Needed even when a chat is found: the row then gets a null expiry, but `addPlaceholder` still
  // receives this value. A delete-after-send timer of 60 seconds gives the sent time plus one
  // minute, whatever the swarm's expiry is.
  const ownExpiry = retainedExpiryMs({
    afterSendExpiresAtMs: afterSendExpiryFromContent(content, sentAtMs),
    serverTimestampMs,
    serverExpiryMs,
  });
  const isRetained = await UnsupportedMessageData.insertUnsupportedMessage({
    kind: 'unknownType',
    swarm_public_key: swarmOrigin.swarmPublicKey,
    namespace: swarmOrigin.namespace,
    hash,
    sender: author,
    sent_timestamp_ms: sentAtMs,
    server_timestamp_ms: serverTimestampMs,
    server_expiry_ms: serverExpiryMs,
    data: rawData,
    placeholder_message_id: null,
    // If a chat shows a placeholder for this message, the row needs no expiry: it is deleted together with
    // the placeholder.
    expires_at_ms: convo ? null : ownExpiry,
    received_at_ms: now,
    last_attempt_version: currentUnsupportedMessageVersion(),
  });
  log.info(
    `UnsupportedMessages: unknown type message ${hash} (${rawData.length} bytes) placement: ${place.placement}, convo: ${convo ? ed25519Str(convo.id) : 'none'}, retained: ${isRetained}`,
  );
  // A notice without a retained row could never be replaced by the real message, so stop here.
  if (!isRetained) return;
  if (convo) {
    const isOutgoing = place.placement === 'outgoing';
    // The job runs in the conversation's queue and is not awaited here. Tracking it lets
    // `waitForReceiving` wait until the notice has been added.
    trackReceiving(
      convo.queueJob(() => addPlaceholder(convo, { envelope, content, isOutgoing, ownExpiry })),
    );
  } else if (place.placement === 'none' && isFromUs) {
    // Reached only for our own messages that have no chat to show them. A message from someone
    // else without a conversation is retained with no notice and no banner.
    await recordUnsupportedBannerTrigger('otherDevice', now);
  }
}
