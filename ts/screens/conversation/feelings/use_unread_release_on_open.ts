import { useEffect } from 'react';
import { useStore } from 'react-redux';
import { useUnreadCount } from '../../../store/conversations/hooks';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { effectFor } from '../../../ui/feelings/lexicon/vibe';
import { reduceMotion } from '../../../ui/feelings/motion/emotion_layer';
import { emitEmoji } from '../../../ui/feelings/motion/floating_emoji';
import { playScreenEffect } from '../../../ui/feelings/motion/screen_effect';
import { messagesArea } from '../timeline/message_elements';
import { listEmoji } from './use_arrival';

/**
 * How long after the chat was opened the first emoji appears. Until then, the messages are loaded and the
 * user can look at them.
 */
const DELAY_MS = 650;
const EMOJI_DELAY_MS = 120;
const MAX_EMOJI = 6;

/** Shows emoji and an effect for the feelings in unread messages when their conversation is opened. */
export function useUnreadReleaseOnOpen(convoId: string | undefined): void {
  const { getState } = useStore() as InboxStore;
  const unreadCount = useUnreadCount(convoId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: plays only what was unread at the opening
  useEffect(() => {
    if (unreadCount === 0) return;
    const timer = setTimeout(() => {
      const texts = getSortedMessagesOfSelectedConversation(getState())
        .filter(({ propsForMessage }) => propsForMessage.direction === 'incoming')
        .slice(0, unreadCount)
        .map(({ propsForMessage }) => propsForMessage.text ?? '');
      releaseUnread(texts.reverse());
    }, DELAY_MS);
    return () => clearTimeout(timer);
  }, [convoId]);
}

/** Shows the emoji of the texts, which are sorted by time, and the effect of the newest text that has one. */
function releaseUnread(texts: string[]): void {
  const area = messagesArea();
  if (reduceMotion() || !area) return;
  const { left, top, width, height } = area.getBoundingClientRect();
  const emojis = listEmoji(texts.join(' ')).slice(0, MAX_EMOJI);
  for (const [index, emoji] of emojis.entries()) {
    const place = emojis.length === 1 ? 0.5 : index / (emojis.length - 1);
    const x = left + width * (0.18 + 0.64 * place);
    setTimeout(() => emitEmoji(emoji, x, top + 0.78 * height, 2), index * EMOJI_DELAY_MS);
  }
  const effect = texts.map(effectFor).findLast(Boolean);
  if (effect) playScreenEffect(effect, area);
}
