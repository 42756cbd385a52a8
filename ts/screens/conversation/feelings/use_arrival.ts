/**
 * Animates messages that arrive in the open conversation. Also shows floating emoji and screen effects for
 * the feelings in their text.
 */
import { type RefObject, useEffect } from 'react';
import type { PropsForMessage } from '../../../shared/message_records';
import type { MessagePropsWithContext } from '../../../store/messages/props';
import { scanFeelings } from '../../../ui/feelings/lexicon/scan';
import { effectFor } from '../../../ui/feelings/lexicon/vibe';
import { reduceMotion } from '../../../ui/feelings/motion/emotion_layer';
import { emitFrom } from '../../../ui/feelings/motion/floating_emoji';
import { playScreenEffect } from '../../../ui/feelings/motion/screen_effect';
import { messagesArea } from '../timeline/message_elements';

/** Messages that are drawn within this time after opening the conversation are not animated. */
const OPENING_MS = 1500;
/**
 * A message's `receivedAt` can come from the network's or a server's clock, which may be this far behind our
 * computer's.
 */
const TOLERANCE_MS = 2000;
const MAX_AGE_MS = 15_000;
const EMOJI_DELAY_MS = 260;
const MAX_EMOJI = 3;
const SPRING = { damping: 0.62, frequency: 13, durationMs: 550, steps: 16 };
const CONTENT = '.zl-bubble, .zl-call-card, .zl-media';

/**
 * The open conversation, and when it was opened. `known` contains the ids of the messages that were already
 * drawn, so that scrolling back doesn't animate them again.
 */
let opening: { convoId: string; at: number; known: Set<string> } | undefined;

export function useArrival(
  item: RefObject<HTMLElement | null>,
  message: MessagePropsWithContext | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed message is not animated
  useEffect(() => {
    if (message && isArriving(message) && item.current) play(item.current, message.propsForMessage);
  }, [message?.propsForMessage.id]);
}

/**
 * Resets the state when the list of messages is closed, so that old messages are not animated when the user
 * comes back.
 */
export function useEndOfOpening(): void {
  useEffect(
    () => () => {
      opening = undefined;
    },
    [],
  );
}

function isArriving({ propsForMessage, isControlMessage }: MessagePropsWithContext): boolean {
  const { id, convoId, receivedAt } = propsForMessage;
  const now = Date.now();
  if (opening?.convoId !== convoId) opening = { convoId, at: now, known: new Set() };
  if (opening.known.has(id)) return false;
  opening.known.add(id);
  if (now - opening.at < OPENING_MS || isControlMessage || !receivedAt) return false;
  return receivedAt >= opening.at - TOLERANCE_MS && now - receivedAt <= MAX_AGE_MS;
}

function play(item: HTMLElement, { direction, text }: PropsForMessage): void {
  if (reduceMotion()) return;
  const mine = direction === 'outgoing';
  const bubble = item.querySelector(CONTENT) ?? item;
  springIn(bubble, mine);
  if (!text) return;
  setTimeout(() => {
    // The user may have left the conversation since the message arrived.
    if (!bubble.isConnected) return;
    emitFrom(bubble, listEmoji(text).slice(0, MAX_EMOJI), mine ? 'end' : 'start');
    const effect = effectFor(text);
    if (effect) playScreenEffect(effect, messagesArea());
  }, EMOJI_DELAY_MS);
}

export function listEmoji(text: string): string[] {
  return [...new Set(scanFeelings(text).map(({ f }) => f.emoji))];
}

/** Moves a new bubble into its place, from below and from its side of the list. */
function springIn(bubble: Element, mine: boolean): void {
  const { durationMs, steps } = SPRING;
  const keyframes = Array.from({ length: steps + 1 }, (_, step) => {
    const progress = followSpring(((step / steps) * durationMs) / 1000);
    const [dx, dy] = [(1 - progress) * (mine ? 14 : -14), (1 - progress) * 28];
    return {
      opacity: Math.min(Math.max(progress, 0), 1),
      transform: `translate(${dx}px, ${dy}px) scale(${0.72 + 0.28 * progress})`,
      transformOrigin: mine ? 'bottom right' : 'bottom left',
    };
  });
  bubble.animate(keyframes, durationMs);
}

/** Returns the progress of a spring: from 0 to 1, with a small overshoot. */
function followSpring(seconds: number): number {
  const { damping, frequency } = SPRING;
  const decay = damping * frequency;
  const swing = frequency * Math.sqrt(1 - damping ** 2);
  const angle = swing * seconds;
  const wave = Math.cos(angle) + (decay / swing) * Math.sin(angle);
  return 1 - Math.exp(-decay * seconds) * wave;
}
