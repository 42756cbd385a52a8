import type { MessageModelProps } from '../../shared/message_records';

/**
 * Compares two messages for sorting. Messages with equal times are in the same order as in the database.
 * Otherwise they would change places when the next page is loaded.
 */
export function compareNewestFirst(one: MessageModelProps, other: MessageModelProps): number {
  const [left, right] = [one.propsForMessage, other.propsForMessage];
  return (
    getSortTime(other) - getSortTime(one) ||
    (right.receivedAt ?? 0) - (left.receivedAt ?? 0) ||
    (right.id > left.id ? 1 : -1)
  );
}

export function getSortTime({ propsForMessage }: MessageModelProps): number {
  const { serverTimestamp, timestamp, receivedAt } = propsForMessage;
  return serverTimestamp || timestamp || receivedAt || 0;
}
