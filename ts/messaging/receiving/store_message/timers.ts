import { UserUtils } from '../../../identity/user';
import { DURATION } from '../../../util/constants';
import type { ConversationModel } from '../../conversations/conversation';
import { updateExpireTimer } from '../../disappearing/change_timer';
import {
  changeToDisappearingConversationMode,
  setExpirationStartTimestamp,
} from '../../disappearing/rules';
import type { Arrival } from './arrival';

/** What others have sent counts from then, or from when we read it. What we have sent always counts. */
export function startCountdown(convo: ConversationModel, { model, envelope }: Arrival): void {
  const timer = model.getExpireTimerSeconds();
  if (timer <= 0 || model.getExpirationStartTimestamp()) return;
  const mode = changeToDisappearingConversationMode(convo, model.getExpirationType(), timer);
  if (mode === 'deleteAfterRead' && !model.isOutgoing()) return;
  const sentAt = model.get('arrivedLateAt') ?? envelope.getOrderTimeMs();
  const startedAt = setExpirationStartTimestamp(mode, sentAt, model.id);
  if (!startedAt) return;
  model.setMessageExpirationStartTimestamp(startedAt);
  model.setExpiresAt(startedAt + timer * DURATION.SECONDS);
}

/** The message becomes the notice of the change. */
export async function storeTimerChange(convo: ConversationModel, arrival: Arrival): Promise<void> {
  const { model, envelope } = arrival;
  startCountdown(convo, arrival);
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
