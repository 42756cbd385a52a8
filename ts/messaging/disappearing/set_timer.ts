/*
 * Looks up the conversation, turns the user's choice into a mode and a timer that agree, and hands
 * both to `updateExpireTimer` as a change made on this device.
 */
import type { DisappearingMode } from '../../shared/config_records';
import { ConvoHub } from '../conversations/registry';
import { updateExpireTimer } from './change_timer';

interface TimerSetting {
  expirationMode: DisappearingMode;
  timespanSeconds: number | null;
}

/**
 * Changes the disappearing-message timer at the user's request. Does nothing while there is an open message
 * request.
 */
export async function setDisappearingMessagesByConvoId(
  conversationId: string,
  { expirationMode, timespanSeconds }: TimerSetting,
): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(conversationId);
  if (convo.isIncomingRequest() || convo.isOutgoingRequest()) return;
  // Mode and timer are switched off together: 'deleteAfterRead' with null or 0 seconds becomes
  // 'off' with 0, and so does 'off' with 3600.
  const isOff = expirationMode === 'off' || !timespanSeconds || timespanSeconds < 0;
  await updateExpireTimer(convo, {
    providedDisappearingMode: isOff ? 'off' : expirationMode,
    providedExpireTimer: isOff ? 0 : timespanSeconds,
    fromSync: false,
    fromCurrentDevice: true,
    fromConfigMessage: false,
  });
}
