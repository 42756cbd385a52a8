/** Typing indicators: sends ours to the other side, and shows theirs. */
import throttle from 'lodash/throttle.js';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { sendTypingMessage } from '../sending/automatic/send_typing_message';
import type { ConversationModel } from './conversation';
import { perConversation } from './per_conversation';

/**
 * While we are typing, our indicator is sent again after this time. The other side hides it after
 * `LONGEST_SILENCE`, which is longer.
 */
const REFRESH_TIME = 10 * DURATION.SECONDS;
const LONGEST_PAUSE = 10 * DURATION.SECONDS;
/** How long the other side is shown as typing after its last indicator. */
const LONGEST_SILENCE = 15 * DURATION.SECONDS;

type Timer = ReturnType<typeof setTimeout>;

/** The timers of conversations in which we are typing. */
const timers = new WeakMap<ConversationModel, { refresh: Timer; pause: Timer }>();

/**
 * Tells the other side that we are typing. Call it on each keystroke. Keep `trailing: false`: a late call
 * could show us as typing after the message was sent.
 */
export const throttledBumpTyping = perConversation(bumpTyping, run =>
  throttle(run, 300, { trailing: false }),
);

async function bumpTyping(convo: ConversationModel): Promise<void> {
  if (!shouldDoTyping(convo)) return;
  const running = timers.get(convo);
  clearTimeout(running?.pause);
  timers.set(convo, {
    refresh: running?.refresh ?? startTyping(convo),
    pause: setTimeout(() => {
      clearTypingTimers(convo);
      sendTypingMessage(convo, false);
    }, LONGEST_PAUSE),
  });
}

function shouldDoTyping(convo: ConversationModel): boolean {
  return (
    convo.isPrivate() &&
    !convo.isPrivateAndBlinded() &&
    convo.isActive() &&
    convo.isApproved() &&
    !convo.isBlocked() &&
    Storage.getBoolOr(SettingsKey.settingsTypingIndicator, false)
  );
}

function startTyping(convo: ConversationModel): Timer {
  sendTypingMessage(convo, true);
  return setInterval(() => sendTypingMessage(convo, true), REFRESH_TIME);
}

/**
 * Stops sending our typing indicator. Call it when a message is sent: the message itself removes the
 * indicator on the other side.
 */
export function clearTypingTimers(convo: ConversationModel): void {
  const running = timers.get(convo);
  clearInterval(running?.refresh);
  clearTimeout(running?.pause);
  timers.delete(convo);
}

/**
 * Shows or hides the indicator that the other person is typing. Call `commit` afterwards to update the
 * screens.
 */
export function notifyTypingNoCommit(
  convo: ConversationModel,
  { isTyping, sender }: { isTyping: boolean; sender: string },
): void {
  if (!convo.isPrivate() || UserUtils.isUsFromCache(sender)) return;
  clearTimeout(convo.typingTimer);
  convo.typingTimer = isTyping
    ? setTimeout(() => clearContactTypingTimer(convo), LONGEST_SILENCE)
    : undefined;
}

export async function clearContactTypingTimer(convo: ConversationModel): Promise<void> {
  if (convo.typingTimer === undefined) return;
  clearTimeout(convo.typingTimer);
  convo.typingTimer = undefined;
  await convo.commit();
}
