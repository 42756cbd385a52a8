import type { DisappearingMode } from '../../../shared/config_records';
import type { ConversationModel } from '../../conversations/conversation';
import { updateExpireTimer } from '../../disappearing/change_timer';

interface TimerSetting {
  mode: DisappearingMode;
  seconds: number;
}

/**
 * Returns the timer setting of a group or of note-to-self. Our configuration stores only its seconds, because
 * its mode is always the same.
 */
export function toTimerSetting(seconds: number | null | undefined): TimerSetting {
  return seconds && seconds > 0
    ? { mode: 'deleteAfterSend', seconds }
    : { mode: 'off', seconds: 0 };
}

export function hasOtherTimer(convo: ConversationModel, { mode, seconds }: TimerSetting): boolean {
  return seconds !== (convo.getExpireTimer() ?? 0) || mode !== (convo.getExpirationMode() ?? 'off');
}

/** Sets the timer without a notice in the timeline. The caller must save the conversation. */
export async function setTimerFromConfig(
  convo: ConversationModel,
  { mode, seconds }: TimerSetting,
  sentAt: number | undefined,
): Promise<void> {
  await updateExpireTimer(convo, {
    providedDisappearingMode: mode,
    providedExpireTimer: seconds,
    providedSource: convo.id,
    sentAt,
    fromSync: true,
    fromConfigMessage: true,
    fromCurrentDevice: false,
    shouldCommitConvo: false,
  });
}
