/** Stores a received message. Runs in its conversation's queue, which saves the conversation. */
import { UserUtils } from '../../../identity/user';
import { READ_MESSAGE_STATE } from '../../../shared/message_records';
import { log } from '../../../util/logger';
import { queueAttachmentDownloads } from '../../attachments/download_queue';
import type { ConversationModel } from '../../conversations/conversation';
import { throttledNotify } from '../../conversations/notify';
import { markConversationRead } from '../../conversations/read_state';
import { ConvoHub } from '../../conversations/registry';
import { updateExpireTimer } from '../../disappearing/change_timer';
import {
  changeToDisappearingConversationMode,
  setExpirationStartTimestamp,
} from '../../disappearing/rules';
import type { MessageModel } from '../../messages/message';
import type { CleanDataMessage } from '../data_messages/clean';
import { type BaseDecodedEnvelope, SwarmDecodedEnvelope } from '../envelopes';
import { handleRegularMessage } from './regular_message';

export async function handleMessageJob(
  model: MessageModel,
  convo: ConversationModel,
  regular: CleanDataMessage,
  envelope: BaseDecodedEnvelope,
): Promise<void> {
  log.info(
    `Starting handleMessageJob for message ${model.idForLogging()} in ${convo.idForLogging()} ${envelope.messageHash}`,
  );
  const sender = await ConvoHub.use().getOrCreateAndWait(envelope.getAuthor(), 'private');
  try {
    await store(model, convo, sender, regular, envelope);
  } catch (error) {
    log.error('handleMessageJob', model.idForLogging(), 'error:', error);
  }
}

async function store(
  model: MessageModel,
  convo: ConversationModel,
  sender: ConversationModel,
  regular: CleanDataMessage,
  envelope: BaseDecodedEnvelope,
): Promise<void> {
  const replayed =
    envelope instanceof SwarmDecodedEnvelope ? envelope.replayedPlaceholder : undefined;
  startCountdown(model, convo);
  if (model.isExpirationTimerUpdate()) {
    await changeTimer(model, convo, envelope);
  } else {
    await handleRegularMessage(convo, sender, model, regular, envelope);
  }
  if (replayed?.wasRead) model.set({ unread: READ_MESSAGE_STATE.read });
  await model.commit();

  convo.setActiveAt(Math.max(convo.getActiveAt() ?? 0, model.getSentAt() ?? 0));
  queueAttachmentDownloads(model, convo).catch(error => {
    log.warn(`the files of ${model.idForLogging()} are not fetched:`, error);
  });
  if (model.isOutgoing()) {
    const readUntil = model.get('serverTimestamp') ?? model.getSentAt();
    if (readUntil) markConversationRead(convo, { newestUnreadDate: readUntil });
  }
  if (model.isUnread() && !replayed) throttledNotify(convo, model);
}

/** Of a message that counts from its sending, and of our own in any case. */
function startCountdown(model: MessageModel, convo: ConversationModel): void {
  const timer = model.getExpireTimerSeconds();
  if (timer <= 0 || model.getExpirationStartTimestamp()) return;
  const mode = changeToDisappearingConversationMode(convo, model.getExpirationType(), timer);
  if (mode !== 'deleteAfterSend' && !(mode === 'deleteAfterRead' && model.isOutgoing())) return;
  const startedAt = setExpirationStartTimestamp(mode, model.getSentAt(), model.id);
  if (!startedAt) return;
  model.setMessageExpirationStartTimestamp(startedAt);
  model.setExpiresAt(startedAt + timer * 1000);
}

async function changeTimer(
  model: MessageModel,
  convo: ConversationModel,
  envelope: BaseDecodedEnvelope,
): Promise<void> {
  const { expirationType, expireTimer = 0 } = model.getExpirationTimerUpdate() ?? {};
  const author = envelope.getAuthor();
  await updateExpireTimer(convo, {
    providedDisappearingMode: changeToDisappearingConversationMode(
      convo,
      expirationType,
      expireTimer,
    ),
    providedExpireTimer: expireTimer,
    providedSource: author,
    fromSync: UserUtils.isUsFromCache(author),
    sentAt: model.get('received_at'),
    existingMessage: model,
    shouldCommitConvo: false,
    fromCurrentDevice: false,
    fromConfigMessage: false,
    messageHash: envelope.messageHash,
  });
}
