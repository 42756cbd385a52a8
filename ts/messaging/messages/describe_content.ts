import type { MessageAttributes } from '../../shared/message_records';
import { replaceUnicodeV2 } from '../attachments/file_names';
import { cutToLimit } from '../receiving/store_message/cut_to_limit';

/**
 * Returns a text that is the same for all copies of a message. Of each file it contains only the name and the
 * size, because a copy may have another address and key for it.
 */
export function describeContent({
  body,
  attachments,
}: Pick<MessageAttributes, 'body' | 'attachments'>): string {
  const files =
    attachments?.map(({ fileName, size }) => [replaceUnicodeV2(fileName ?? ''), size ?? 0]) ?? [];
  return JSON.stringify([cutToLimit(body ?? ''), files]);
}
