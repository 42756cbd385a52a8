/*
 * Checks that a notice belongs to an existing private chat and has a usable time, then adds it to
 * that chat as an incoming message, applies the disappearing-message setting and saves both.
 */
import type { PellamService } from '../../../../protos';
import { log } from '../../../util/logger';
import { addSingleIncomingMessage } from '../../conversations/add_message';
import { updateLastMessage } from '../../conversations/last_message';
import { ConvoHub } from '../../conversations/registry';
import { getMessageReadyToDisappear } from '../../disappearing/ready_to_disappear';
import type { ExpireUpdate } from '../../disappearing/rules';
import type { BaseDecodedEnvelope } from '../envelopes';

/** Adds a notice that the other side has saved one of our files or taken a screenshot. */
export async function handleDataExtractionNotification({
  decodedEnvelope,
  dataExtractionNotification: { type },
  expireUpdate,
}: {
  decodedEnvelope: BaseDecodedEnvelope;
  dataExtractionNotification: PellamService.DataExtractionNotification;
  expireUpdate: ExpireUpdate | null;
}): Promise<void> {
  const { source, messageHash } = decodedEnvelope;
  const savedAt = decodedEnvelope.getOrderTimeMs();
  // Uses `get`, which leaves an unknown sender without a chat: a notice alone must not create one.
  const convo = ConvoHub.use().get(source);
  if (!convo?.isPrivate()) {
    log.info('Got DataNotification for unknown or non-private convo');
    return;
  }
  if (!source || !savedAt) {
    log.info('DataNotification pre check failed');
    return;
  }
  const message = await addSingleIncomingMessage(convo, {
    source,
    messageHash,
    sent_at: savedAt,
    dataExtractionNotification: { type: type ?? 0 },
  });
  // The return value is unused: the call works on `message` itself, so it has to come before the
  // commit that saves the message.
  getMessageReadyToDisappear(convo, message, 0, expireUpdate);
  await message.commit();
  await convo.commit();
  updateLastMessage(convo);
}
