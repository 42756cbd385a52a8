/**
 * Reports changed messages to the screens in batches, so that a burst of hundreds results in one or two
 * events.
 */
import debounce from 'lodash/debounce.js';
import { type MessagesGone, tell } from '../../shared/events';
import type { MessageModelProps } from '../../shared/message_records';

const QUIET_MS = 500;
const LONGEST_WAIT_MS = 1000;

const waiting = new Map<string, MessageModelProps>();

const tellSoon = debounce(tellNow, QUIET_MS, {
  leading: true,
  trailing: true,
  maxWait: LONGEST_WAIT_MS,
});

export function queueRenderUpdate(props: MessageModelProps): void {
  waiting.set(props.propsForMessage.id, props);
  tellSoon();
}

/**
 * Removes messages from the waiting batch. Call it for deleted messages, so that the batch doesn't show them
 * again.
 */
export function cancelUpdatesToDispatch({ conversationId, messageIds }: MessagesGone): void {
  const ids =
    messageIds ??
    [...waiting.values()]
      .filter(({ propsForMessage }) => propsForMessage.convoId === conversationId)
      .map(({ propsForMessage }) => propsForMessage.id);
  for (const id of ids) waiting.delete(id);
}

function tellNow(): void {
  if (waiting.size === 0) return;
  const changed = [...waiting.values()];
  waiting.clear();
  tell('messagesChanged', changed);
}
