import { UserUtils } from '../../../identity/user';
import type { ConversationModel } from '../../conversations/conversation';
import { updateExpireTimer } from '../../disappearing/change_timer';
import { startCountdown } from '../../disappearing/countdowns';
import { changeToDisappearingConversationMode } from '../../disappearing/rules';
import type { Arrival } from './arrival';

/**
 * Starts the timer of a disappearing message. The timer of a received delete-after-read message starts only
 * when we read the message.
 */
export function startTimerOnArrival(convo: ConversationModel, { model, envelope }: Arrival): void {
  const timer = model.getExpireTimerSeconds();
  if (timer <= 0 || model.getExpirationStartTimestamp()) return;
  const mode = changeToDisappearingConversationMode(convo, model.getExpirationType(), timer);
  if (mode === 'deleteAfterRead' && !model.isOutgoing()) return;
  startCountdown(model, mode, model.get('arrivedLateAt') ?? envelope.getOrderTimeMs());
}

/** Returns true for a change of a group's timer by a member who is no admin. */
export function isForgedTimerChange(convo: ConversationModel, { model, envelope }: Arrival) {
  const isInGroup = model.isExpirationTimerUpdate() && convo.isClosedGroupV2();
  return isInGroup && !convo.isAdmin(envelope.getAuthor());
}

/** Applies a change of the chat's timer, and stores the message as a notice about the change. */
export async function storeTimerChange(convo: ConversationModel, arrival: Arrival): Promise<void> {
  const { model, envelope } = arrival;
  startTimerOnArrival(convo, arrival);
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
    sentAt: envelope.getOrderTimeMs(),
    existingMessage: model,
    shouldCommitConvo: false,
    fromCurrentDevice: false,
    fromConfigMessage: false,
    messageHash: envelope.messageHash,
  });
}
