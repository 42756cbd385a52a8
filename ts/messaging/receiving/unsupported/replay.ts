/** After an update, reads the messages that earlier versions could not read, and replaces their notices. */

import { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import { NetworkTime } from '../../../network/storage/network_time';
import type { UnsupportedMessageRow } from '../../../shared/sql_operations';
import { UNSUPPORTED_MESSAGE_REPLAY_PAGE_SIZE } from '../../../shared/unsupported_messages';
import { log } from '../../../util/logger';
import { allowOnlyOneAtATime } from '../../../util/promise';
import { removeMessage } from '../../conversations/remove_message';
import { StoredMessages } from '../../messages/stored_messages';
import { innerHandleSwarmContentMessage } from '../content/handle_content';
import { buildSwarmDecodedEnvelope, type DecryptedMessage, decryptStored } from '../decrypt';
import type { SwarmDecodedEnvelope } from '../envelopes';
import { waitForReceiving } from '../receiving_work';
import { isUnknownTypeContent } from './detect';
import { afterSendExpiryFromContent, retainedExpiryMs } from './retention_rules';
import { currentUnsupportedMessageVersion } from './version';

type Outcome = 'replaced' | 'stillUnsupported' | 'failed';

/**
 * Works on the stored messages that older versions could not read: deletes those beyond the limits, then
 * tries to read the others. Call it at start and every hour.
 */
export function runUnsupportedMessageMaintenance(): Promise<void> {
  return allowOnlyOneAtATime('runUnsupportedMessageMaintenance', async () => {
    try {
      await UnsupportedMessageData.enforceUnsupportedMessageLimits(NetworkTime.now());
    } catch (error) {
      log.warn('UnsupportedMessages: enforcing the limits failed: ', error);
    }
    try {
      await reprocess();
    } catch (error) {
      log.warn('UnsupportedMessages: reprocessing failed: ', error);
    }
  });
}

async function reprocess(): Promise<void> {
  const version = currentUnsupportedMessageVersion();
  const counts: Record<Outcome, number> = {
    replaced: 0,
    stillUnsupported:
      await UnsupportedMessageData.markNewerFormatUnsupportedMessagesAttempted(version),
    failed: 0,
  };
  let rows: UnsupportedMessageRow[];
  let lastId = 0;
  do {
    rows = await UnsupportedMessageData.getUnknownTypeUnsupportedMessagesToReprocess(
      version,
      lastId,
      UNSUPPORTED_MESSAGE_REPLAY_PAGE_SIZE,
    );
    for (const row of rows) {
      counts[await reprocessRow(row, version)]++;
      lastId = row.id;
    }
  } while (rows.length === UNSUPPORTED_MESSAGE_REPLAY_PAGE_SIZE);
  if (Object.values(counts).some(count => count > 0)) {
    log.info('UnsupportedMessages: reprocessed retained messages: ', JSON.stringify(counts));
  }
}

export async function reprocessRow(row: UnsupportedMessageRow, version: string): Promise<Outcome> {
  const stamp = () => UnsupportedMessageData.setUnsupportedMessageAttemptVersion(row.id, version);
  let decrypted: DecryptedMessage;
  let content: PellamService.Content;
  try {
    decrypted = await decrypt(row);
    content = PellamService.Content.decode(decrypted.contentPlaintextUnpadded);
    if (isUnknownTypeContent(content, decrypted.contentPlaintextUnpadded)) {
      await stamp();
      return 'stillUnsupported';
    }
  } catch (error) {
    log.warn(`UnsupportedMessages: failed to reprocess ${row.hash}: `, error);
    await stamp();
    return 'failed';
  }
  // Delete only the notice. Keep the encrypted message until the decrypted one is stored, so that a crash
  // can't lose it.
  const replayedPlaceholder = { wasRead: await removePlaceholder(row) };
  const envelope = buildSwarmDecodedEnvelope({
    decrypted,
    messageHash: row.hash,
    swarmOrigin: {
      swarmPublicKey: row.swarm_public_key,
      namespace: row.namespace,
      rawData: row.data,
      storedAtMs: row.server_timestamp_ms,
    },
    messageExpirationFromRetrieve: row.server_expiry_ms,
    replayedPlaceholder,
  });
  await innerHandleSwarmContentMessage({ decodedEnvelope: envelope });
  await waitForReceiving();
  if (await hasLanded(envelope, content)) {
    await UnsupportedMessageData.removeUnsupportedMessageById(row.id);
    return 'replaced';
  }
  log.warn(`UnsupportedMessages: replay of ${row.hash} was dropped, retaining it again`);
  const ownExpiry = retainedExpiryMs({
    afterSendExpiresAtMs: afterSendExpiryFromContent(content, envelope.sentAtMs),
    serverTimestampMs: row.server_timestamp_ms,
    serverExpiryMs: row.server_expiry_ms,
  });
  await UnsupportedMessageData.setUnsupportedMessageExpiry(row.hash, ownExpiry);
  await stamp();
  return 'failed';
}

async function decrypt({ swarm_public_key, data }: UnsupportedMessageRow) {
  const [decrypted] = (await decryptStored(swarm_public_key, [data])) ?? [];
  if (!decrypted?.contentPlaintextUnpadded.length) throw new Error('could not decrypt');
  return decrypted;
}

/**
 * Deletes the notice that is shown in place of an unreadable message. Returns true if the user had read the
 * notice.
 */
async function removePlaceholder(row: UnsupportedMessageRow): Promise<boolean> {
  const placeholder = (await findMessages(row.sender, row.sent_timestamp_ms)).find(message =>
    message.isUnsupportedMessage(),
  );
  if (!placeholder) return false;
  // First remove the link from the unreadable message to its notice. Otherwise both would be deleted.
  await UnsupportedMessageData.setUnsupportedMessagePlaceholder(row.hash, null);
  const convo = placeholder.getConversation();
  await (convo ? removeMessage(convo, placeholder.id) : Data.removeMessage(placeholder.id));
  return !placeholder.isUnread();
}

/**
 * Returns true if the message has been stored, or if it is of a kind that is never stored as a message, such
 * as a reaction.
 */
async function hasLanded(
  envelope: SwarmDecodedEnvelope,
  { dataMessage }: PellamService.Content,
): Promise<boolean> {
  if (!dataMessage || dataMessage.reaction || dataMessage.groupUpdateMessage) return true;
  return (await findMessages(envelope.getAuthor(), envelope.sentAtMs)).length > 0;
}

async function findMessages(source: string | null, timestamp: number | null) {
  if (!source || !timestamp) return [];
  return (await StoredMessages.getMessagesBySenderAndSentAt([{ source, timestamp }])) ?? [];
}
