/** Who types: we, as the other side sees it, and the other side, as we do. */
import throttle from 'lodash/throttle.js';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { sendTypingMessage } from '../sending/send_typing_message';
import type { ConversationModel } from './conversation';
import { perConversation } from './per_conversation';

/** The other side forgets us after a little longer. */
const REFRESH_TIME = 10 * DURATION.SECONDS;
const LONGEST_PAUSE = 10 * DURATION.SECONDS;
/** How long the other side counts as typing without a further word of it. */
const LONGEST_SILENCE = 15 * DURATION.SECONDS;

type Timer = ReturnType<typeof setTimeout>;

/** Ours, of conversations in which we type. */
const timers = new WeakMap<ConversationModel, { refresh: Timer; pause: Timer }>();

/** On each keystroke. A call that waited could come after the message was sent, and show us typing again. */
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

/** A message that goes out says by itself that we have stopped. */
export function clearTypingTimers(convo: ConversationModel): void {
  const running = timers.get(convo);
  clearInterval(running?.refresh);
  clearTimeout(running?.pause);
  timers.delete(convo);
}

/** The caller commits. */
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
